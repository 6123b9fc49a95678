#include "engine/search/grep_document.h"

#include "engine/text/text_conversion.h"
#include "platform/base/files/descriptor.h"
#include "platform/base/system/memory_load.h"
#include "platform/base/text/codepage.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>

namespace {

constexpr size_t largeFile = 10'000'000;
constexpr std::string_view byteOrderMark = "\xEF\xBB\xBF";

// A few damaged bytes, or lines that others have added in code page 932, leave UTF-8 what it is.
std::string DecodeDamaged(std::string_view bytes) {
    constexpr char16_t lost = 0xFFFD, japanese = 0x2000;
    const std::u16string text = plat::WideFromUtf8(bytes);
    const auto whole =
        std::ranges::count_if(text, [](char16_t unit) { return unit > japanese && unit != lost; });
    return plat::Utf8FromWide(whole >= std::ranges::count(text, lost) ? text : plat::FromNarrow(bytes));
}

// The encodings before UTF-8 have one byte for ASCII and half-width katakana, two for all others.
size_t NarrowLength(char32_t code) {
    return code < 0x80 || (code >= 0xFF61 && code <= 0xFF9F) ? 1 : 2;
}

// A system whose memory runs out ends some program, perhaps another one.
bool FitsMemory(int file) {
    constexpr uint64_t copies = 3; // while the buffer grows
    struct stat status{};
    return fstat(file, &status) == 0 &&
           static_cast<uint64_t>(status.st_size) < plat::AvailableMemoryBytes() / copies;
}

} // namespace

bool CGrepDocument::LoadFile(const std::string& path) {
    isDecoded_ = false;
    lines_.clear();
    const plat::Descriptor file(open(path.c_str(), O_RDONLY | O_CLOEXEC));
    if (!file) return false;
    for (size_t length = 0;;) {
        // Room that is there already costs nothing, and one byte to spare shows the end of most files.
        if (length + 1 >= buffer_.size()) {
            if (length > largeFile && !FitsMemory(file.Get())) return false;
            buffer_.resize(std::max<size_t>(65536, buffer_.size() * 2));
        }
        const ssize_t got = read(file.Get(), buffer_.data() + length, buffer_.size() - length);
        if (got < 0 && errno != EINTR) return false;
        length += static_cast<size_t>(std::max<ssize_t>(got, 0));
        if (got != 0) continue;
        text_ = std::string_view(buffer_).substr(0, length);
        return true;
    }
}

void CGrepDocument::Decode() {
    isDecoded_ = true;
    const TextEncoding encoding = DetectTextEncoding(text_);
    isNarrow_ = encoding != encodingUtf8 && encoding != encodingPlain;
    if (encoding == encodingBinary || (encoding == encodingUtf8 && !plat::IsValidUtf8(text_)))
        text_ = decoded_ = DecodeDamaged(text_);
    else if (isNarrow_)
        text_ = decoded_ = DecodeText(text_, encoding).text;
    if (text_.starts_with(byteOrderMark)) text_.remove_prefix(byteOrderMark.size());
}

std::optional<Match> CGrepDocument::FindText(const TextSearch& search, size_t start) {
    if (!isDecoded_) {
        if (!search.MayOccur(text_)) return {};
        Decode();
    }
    return search.Find(text_, start);
}

size_t CGrepDocument::After(const Match& match) const {
    return PlaceAfter(text_, match);
}

void CGrepDocument::IndexLines() {
    const bool hasReturns = text_.find('\r') != text_.npos;
    const auto next = [&](size_t at) {
        return hasReturns ? text_.find_first_of("\r\n", at) : text_.find('\n', at);
    };
    lines_.push_back(0);
    for (size_t at = next(0); at != text_.npos; at = next(at)) {
        at += text_.substr(at, 2) == "\r\n" ? 2 : 1;
        lines_.push_back(at);
    }
}

size_t CGrepDocument::LineFromPosition(size_t position) {
    if (lines_.empty()) IndexLines();
    return static_cast<size_t>(std::upper_bound(lines_.begin(), lines_.end(), position) - lines_.begin()) - 1;
}

std::string_view CGrepDocument::GetLineText(size_t line, size_t limit) {
    if (lines_.empty()) IndexLines();
    const size_t next = line + 1 < lines_.size() ? lines_[line + 1] : text_.size();
    std::string_view text = text_.substr(lines_[line], next - lines_[line]);
    while (!text.empty() && (text.back() == '\n' || text.back() == '\r')) text.remove_suffix(1);
    // One byte of the file is three here at the most.
    text = text.substr(0, 3 * limit + 3);
    text = text.substr(0, text.find('\0'));
    if (text.size() <= limit) return text; // no character is longer in the file than here
    size_t end = 0;
    for (size_t used = 0;;) {
        const plat::Utf8Character character = plat::Utf8At(text, end);
        used += isNarrow_ ? NarrowLength(character.code) : character.length;
        if (used > limit || end == text.size()) return text.substr(0, end);
        end += character.length;
    }
}
