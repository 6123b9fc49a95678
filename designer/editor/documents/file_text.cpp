#include "designer/editor/documents/file_text.h"

#include "designer/script/run/read_script.h"
#include "engine/text/encoding_names.h"
#include "platform/base/text/codepage.h"

#include <QRegularExpression>
#include <algorithm>
#include <deque>
#include <unordered_map>
#include <vector>

namespace {

using namespace std::string_view_literals;

constexpr std::string_view replacementCharacter = "\uFFFD";

// What an XML or HTML text says of itself, if that is UTF-8 or a Japanese encoding; else encodingPlain.
TextEncoding DeclaredEncoding(std::string_view text) {
    constexpr size_t longestHead = 1024; // in which browsers look, too
    static const QRegularExpression comment("<!--.*?(-->|$)", QRegularExpression::DotMatchesEverythingOption),
        ofXml(R"(^<\?xml\s[^>]*?\sencoding\s*=\s*["']?([\w-]+))"),
        ofHtml(R"(<meta\s[^>]*?\bcharset\s*=\s*["']?([\w-]+))", QRegularExpression::CaseInsensitiveOption);
    const std::string_view start = text.substr(0, longestHead);
    const QString head = QString::fromLatin1(start.data(), std::ssize(start)).remove(comment).trimmed();
    if (!head.startsWith('<')) return encodingPlain;
    // In a sheet that makes pages, "meta" is theirs.
    const QRegularExpression& declaration = head.startsWith("<?xml") ? ofXml : ofHtml;
    const TextEncoding named = EncodingOfName(declaration.match(head).captured(1).toStdString());
    return named <= encodingEuc || named == encodingUtf8 ? named : encodingPlain;
}

// An editor can have converted the text to UTF-8 and left its declaration.
bool IsAsDeclared(std::string_view bytes, TextEncoding declared) {
    return declared != encodingPlain && declared != encodingUtf8 && !IsRatherUtf8(bytes) &&
           !ConvertTextToUtf8(bytes, declared).firstLoss;
}

// With their ends.
std::vector<std::string_view> SplitLines(std::string_view text, std::string_view lineFeed = "\n") {
    std::vector<std::string_view> lines;
    size_t begin = 0;
    for (size_t at = 0; at < text.size(); at += lineFeed.size()) {
        if (text.substr(at, lineFeed.size()) != lineFeed) continue;
        lines.push_back(text.substr(begin, at + lineFeed.size() - begin));
        begin = at + lineFeed.size();
    }
    lines.push_back(text.substr(begin));
    return lines;
}

// What stands for bytes that did not decode counts as lost, also where the encoding has that character.
EncodedText EncodeAnew(std::string_view utf8, TextEncoding encoding, bool wasDamaged) {
    EncodedText fresh = ConvertUtf8ToEncoding(utf8, encoding, false);
    const size_t damage = wasDamaged ? utf8.find(replacementCharacter) : utf8.npos;
    if (damage < fresh.firstLoss.value_or(utf8.npos)) fresh.firstLoss = damage;
    return fresh;
}

// How a file spells its text, where encoding it anew would give other bytes.
class Spelling {
public:
    Spelling(std::string_view bytes, const DecodedText& text, TextEncoding encoding)
        : bytes_(bytes), encoding_(encoding), isDamaged_(text.firstLoss) {
        const auto stored = SplitLines(bytes, encoding_ == encodingUtf16 ? "\n\0"sv : "\n"sv);
        const auto lines = SplitLines(text.utf8);
        if (stored.size() != lines.size()) return;
        for (size_t i = 0; i < lines.size(); ++i) {
            // A line of JIS can lean on the shift of the one before.
            if (encoding_ == encodingJis && ConvertTextToUtf8(stored[i], encoding_).utf8 != lines[i]) {
                lines_.clear();
                return;
            }
            lines_[lines[i]].push_back(stored[i]);
        }
        if (encoding_ == encodingSjis) codes_ = CodesIn(bytes);
    }

    EncodedText Encode(std::string_view utf8) {
        EncodedText result;
        std::string_view rest = bytes_; // from the line on that the next one was
        for (const std::string_view line : SplitLines(utf8)) {
            if (const auto kept = lines_.find(line); kept != lines_.end()) {
                result.bytes += kept->second.front();
                rest = {kept->second.front().end(), bytes_.end()};
                if (kept->second.size() > 1) kept->second.pop_front();
                continue;
            }
            const std::string_view old = rest.substr(0, rest.find('\n'));
            rest.remove_prefix(std::min(old.size() + 1, rest.size()));
            const EncodedText fresh = EncodeLine(line, old);
            result.bytes += fresh.bytes;
            if (fresh.firstLoss && !result.firstLoss)
                result.firstLoss = static_cast<size_t>(line.data() - utf8.data()) + *fresh.firstLoss;
        }
        return result;
    }

private:
    using Codes = std::unordered_map<std::string, std::string_view>; // the usual code, and the text's

    // Where a letter has both codes, the usual one holds: people type it, and scripts compare with it.
    static Codes CodesIn(std::string_view bytes) {
        Codes codes;
        for (size_t at = 0; at < bytes.size(); at += plat::CharLength(bytes, at)) {
            const std::string_view code = bytes.substr(at, plat::CharLength(bytes, at));
            if (code.size() < 2) continue;
            const auto usual = plat::ToNarrowExact(plat::FromNarrow(code));
            if (usual && (usual == code || !codes.contains(*usual))) codes[*usual] = code;
        }
        return codes;
    }

    EncodedText EncodeLine(std::string_view line, std::string_view old) const {
        EncodedText fresh = EncodeAnew(line, encoding_, isDamaged_);
        if (codes_.empty()) return fresh;
        const Codes ofLine = CodesIn(old);
        for (size_t at = 0; at < fresh.bytes.size(); at += plat::CharLength(fresh.bytes, at)) {
            const std::string usual = fresh.bytes.substr(at, 2);
            const Codes& codes = ofLine.contains(usual) ? ofLine : codes_;
            if (const auto code = codes.find(usual); code != codes.end())
                fresh.bytes.replace(at, 2, code->second);
        }
        return fresh;
    }

    std::string_view bytes_;
    TextEncoding encoding_;
    bool isDamaged_;
    std::unordered_map<std::string_view, std::deque<std::string_view>> lines_;
    Codes codes_;
};

} // namespace

std::string_view ByteOrderMark(TextEncoding encoding) {
    if (encoding == encodingUtf8) return "\xEF\xBB\xBF";
    return encoding == encodingUtf16 ? "\xFF\xFE" : "";
}

std::string FileText::Read(std::string bytes, TextEncoding encoding) {
    bytes_ = std::move(bytes);
    if (const TextEncoding declared = DeclaredEncoding(bytes_);
        encoding == encodingPlain && IsAsDeclared(bytes_, declared))
        encoding = declared;
    DecodedText text = ConvertTextToUtf8(bytes_, encoding);
    // Whoever asked for an editor of text gets text.
    if (text.encoding == encodingBinary) text = ConvertTextToUtf8(bytes_, encodingSjis);
    encoding_ = encodingAsRead_ = text.encoding;
    hasMark_ = text.hasMark;
    return std::move(text.utf8);
}

std::string FileText::Reinterpret(TextEncoding encoding) {
    encoding_ = encoding;
    return ConvertTextToUtf8(bytes_, encoding).utf8;
}

TextEncoding FileText::EncodingForScript(std::string_view utf8, const RuntimeTarget& target) const {
    return ::EncodingForScript(utf8, ConvertTextToUtf8(bytes_, encoding_).utf8, encoding_, target);
}

TextEncoding FileText::EncodingForMarkup(std::string_view utf8) const {
    const TextEncoding declared = DeclaredEncoding(utf8);
    const bool isNew = declared != DeclaredEncoding(ConvertTextToUtf8(bytes_, encoding_).utf8);
    return isNew && declared != encodingPlain && !Form().hasMark ? declared : encoding_;
}

bool FileText::IsMisread(TextEncoding encoding) const {
    return encoding == encodingLatin1 && encoding_ != encoding &&
           ConvertTextToUtf8(bytes_, encoding_).firstLoss.has_value();
}

EncodedText FileText::Encode(std::string_view utf8, TextEncoding encoding, bool withMark) const {
    const std::string_view mark = ByteOrderMark(encoding);
    const DecodedText old = ConvertTextToUtf8(bytes_, encoding_);
    EncodedText result = [&] {
        if (encoding != encoding_ && !IsMisread(encoding))
            return EncodeAnew(utf8, encoding, old.firstLoss.has_value());
        const std::string_view body = std::string_view(bytes_).substr(old.hasMark ? mark.size() : 0);
        const bool comesBack =
            !old.firstLoss && ConvertUtf8ToEncoding(old.utf8, encoding, false).bytes == body;
        return comesBack ? ConvertUtf8ToEncoding(utf8, encoding, false)
                         : Spelling(body, old, encoding).Encode(utf8);
    }();
    if (withMark) result.bytes.insert(0, mark);
    return result;
}
