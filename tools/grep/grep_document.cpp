#include "tools/grep/grep_document.h"

#include "platform/base/codepage.h"
#include "platform/base/files.h"

#include <algorithm>

namespace {

constexpr std::string_view byteOrderMark = "\xEF\xBB\xBF";

// Code page 932 has one byte for ASCII and half-width katakana, two for all others.
size_t NarrowLength(char32_t code) {
    return code < 0x80 || (code >= 0xFF61 && code <= 0xFF9F) ? 1 : 2;
}

} // namespace

bool CGrepDocument::LoadFile(const std::string& path) {
    std::optional<std::string> bytes = plat::ReadFile(path);
    text_ = std::move(bytes).value_or("");
    isDecoded_ = false;
    lines_.clear();
    return bytes.has_value();
}

void CGrepDocument::Decode() {
    isDecoded_ = true;
    isNarrow_ = !plat::IsValidUtf8(text_);
    if (isNarrow_)
        text_ = plat::Utf8FromNarrow(text_);
    else if (text_.starts_with(byteOrderMark))
        text_.erase(0, byteOrderMark.size());
}

std::optional<Match> CGrepDocument::FindText(const TextSearch& search, size_t start) {
    if (!isDecoded_) {
        if (!search.MayOccur(text_)) return {};
        Decode();
    }
    return search.Find(text_, start);
}

size_t CGrepDocument::After(const Match& match) const {
    const size_t end = match.begin + match.length;
    if (match.length > 0 || end >= text_.size()) return end + (match.length == 0);
    return end + (text_.compare(end, 2, "\r\n") == 0 ? 2 : plat::Utf8At(text_, end).length);
}

void CGrepDocument::IndexLines() {
    lines_.push_back(0);
    for (size_t at = text_.find_first_of("\r\n"); at != text_.npos; at = text_.find_first_of("\r\n", at)) {
        at += text_.compare(at, 2, "\r\n") == 0 ? 2 : 1;
        lines_.push_back(at);
    }
}

size_t CGrepDocument::LineFromPosition(size_t position) {
    if (lines_.empty()) IndexLines();
    return static_cast<size_t>(std::upper_bound(lines_.begin(), lines_.end(), position) - lines_.begin()) - 1;
}

std::string CGrepDocument::GetLineText(size_t line, size_t limit) const {
    const size_t begin = lines_[line];
    size_t end = begin;
    for (size_t used = 0; end < text_.size();) {
        const plat::Utf8Character character = plat::Utf8At(text_, end);
        used += isNarrow_ ? NarrowLength(character.code) : character.length;
        if (used > limit || character.code == '\r' || character.code == '\n' || character.code == 0) break;
        end += character.length;
    }
    return text_.substr(begin, end - begin);
}
