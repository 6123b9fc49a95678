#include "engine/io/formats/text_conversion.h"

#include "engine/text/encoding_names.h"
#include "engine/text/ignore_case.h"
#include "engine/text/japanese_codes.h"
#include "platform/base/text/codepage.h"
#include "platform/base/text/kana_marks.h"

#include <array>

namespace {

Charset CharsetOf(std::string_view name) {
    switch (EncodingOfName(name)) {
    case encodingSjis:
    case encodingLatin1: return Charset::Native;
    case encodingJis: return Charset::Jis;
    case encodingUtf16: return Charset::Utf16;
    case encodingEuc: return Charset::EucJp;
    case encodingUtf8: return Charset::Utf8;
    default: return EqualsIgnoreCase(name, "quoted-printable") ? Charset::QuotedPrintable : Charset::Unknown;
    }
}

template <class View>
View UpToEnd(View text, TextEnd end) {
    constexpr typename View::value_type zero = 0;
    return text.substr(0, end == TextEnd::FirstZero ? text.find(zero) : text.find_last_not_of(zero) + 1);
}

// An odd last byte is the low half of a character.
std::u16string WideFromBytes(std::string_view bytes) {
    std::u16string wide;
    for (size_t i = 0; i < bytes.size(); i += 2) {
        const unsigned high = i + 1 < bytes.size() ? static_cast<unsigned char>(bytes[i + 1]) : 0u;
        wide += static_cast<char16_t>(static_cast<unsigned char>(bytes[i]) | high << 8);
    }
    return wide;
}

std::string BytesOfWide(std::u16string_view wide) {
    std::string bytes;
    for (const char16_t unit : wide) {
        bytes += static_cast<char>(unit);
        bytes += static_cast<char>(unit >> 8);
    }
    return bytes;
}

std::string ToTarget(std::u16string_view wide, Charset target) {
    if (target == Charset::Utf16) return BytesOfWide(wide);
    if (target == Charset::Utf8) return plat::Utf8FromWide(wide);
    if (wide.starts_with(u'\uFEFF')) wide.remove_prefix(1); // the others have no byte-order mark
    switch (target) {
    case Charset::Jis: return SjisToJis(plat::ToNarrow(wide));
    case Charset::EucJp: return SjisToEuc(plat::ToNarrow(wide));
    default: return plat::ToNarrow(wide);
    }
}

std::string FromUnicode(std::u16string_view wide, Charset target) {
    const bool isUnicode = target == Charset::Utf16 || target == Charset::Utf8;
    return isUnicode ? ToTarget(wide, target) : ToTarget(plat::JoinKanaMarks(wide), target);
}

int HexValue(char c) {
    if (c >= '0' && c <= '9') return c - '0';
    const char lower = static_cast<char>(c | 32);
    return lower >= 'a' && lower <= 'f' ? lower - 'a' + 10 : -1;
}

} // namespace

std::string_view UpToZero(std::string_view text) {
    return text.substr(0, text.find('\0'));
}

TextConversion::TextConversion(std::string_view source, std::string_view target)
    : source_(CharsetOf(source)),
      target_(CharsetOf(target)),
      changesNothing_(source_ == target_ && (source_ != Charset::Unknown || source == target)) {}

// From these sources the way does not depend on the target: JIS and EUC texts always become native ones.
bool TextConversion::IsSupported() const {
    const bool anyTarget =
        source_ == Charset::Jis || source_ == Charset::EucJp || source_ == Charset::QuotedPrintable;
    return target_ == Charset::QuotedPrintable || changesNothing_ || anyTarget ||
           (source_ != Charset::Unknown && target_ != Charset::Unknown);
}

std::optional<std::string> TextConversion::Convert(std::string_view text, TextEnd end) const {
    if (!IsSupported()) return {};
    const std::string_view ended = UpToEnd(text, end);
    if (target_ == Charset::QuotedPrintable) return EncodeQuotedPrintable(ended);
    if (changesNothing_) return std::string(text);
    switch (source_) {
    case Charset::Jis: return JisToSjis(ended); // leaves Shift_JIS, which some call JIS, as it is
    case Charset::EucJp: return EucToSjis(ended);
    case Charset::QuotedPrintable: return DecodeQuotedPrintable(ended);
    case Charset::Utf16: return FromUnicode(UpToEnd<std::u16string_view>(WideFromBytes(text), end), target_);
    case Charset::Utf8: return FromUnicode(plat::WideFromUtf8(ended), target_);
    default: break;
    }
    // What code page 932 and Unicode do not share stays as it is between the Japanese codes.
    if (target_ == Charset::Jis) return SjisToJis(ended);
    if (target_ == Charset::EucJp) return SjisToEuc(ended);
    return ToTarget(plat::FromNarrow(ended), target_);
}

std::string EncodeQuotedPrintable(std::string_view bytes) {
    constexpr size_t longestLine = 75;
    std::string out;
    size_t used = 0;
    for (const char c : bytes) {
        if (c == '\r' || c == '\n') {
            out += c;
            used = 0;
            continue;
        }
        const auto byte = static_cast<unsigned char>(c);
        const bool isPlain = c == '\t' || (byte >= ' ' && byte <= '~' && c != '=' && c != '_');
        const size_t length = isPlain ? 1 : 3;
        if (used + length > longestLine) {
            out += "=\r\n";
            used = 0;
        }
        used += length;
        if (isPlain)
            out += c;
        else if (c == '=')
            out += "=3D";
        else
            out += {'=', "0123456789abcdef"[byte >> 4], "0123456789abcdef"[byte & 15]};
    }
    return out;
}

std::string DecodeQuotedPrintable(std::string_view text) {
    std::string out;
    for (size_t i = 0; i < text.size(); ++i) {
        if (text[i] != '=') {
            out += text[i];
            continue;
        }
        const std::string_view next = text.substr(i + 1, 2);
        if (next.size() < 2) {
            out += text.substr(i);
            break;
        }
        const int high = HexValue(next[0]), low = HexValue(next[1]);
        if (next == "\r\n") {
            i += 2;
        } else if (next[0] == '\r' || next[0] == '\n') {
            i += 1;
        } else if (high >= 0 && low >= 0) {
            out += static_cast<char>(high << 4 | low);
            i += 2;
        } else {
            out += '=';
        }
    }
    return out;
}

std::string ConvertNewLines(std::string_view text, int32_t mode, TextEnd textEnd) {
    constexpr std::array<std::string_view, 3> ends = {"\r\n", "\n", "\r"};
    const std::string_view end = mode < 0 ? "" : ends.at(static_cast<size_t>(mode));
    text = UpToEnd(text, textEnd);
    std::string out;
    for (size_t i = 0; i < text.size(); ++i) {
        const bool isEnd = text[i] == '\r' || text[i] == '\n'; // never a second byte
        out += isEnd ? end : text.substr(i, 1);
        if (text.substr(i, 2) == "\r\n") ++i;
    }
    return out;
}

void TrimStringLeft(std::string& text) {
    size_t blanks = 0;
    while (blanks < text.size() && static_cast<unsigned char>(text[blanks]) <= ' ') ++blanks;
    text.erase(0, blanks);
}

void TrimStringRight(std::string& text) {
    while (!text.empty() && static_cast<unsigned char>(text.back()) <= ' ') text.pop_back();
}
