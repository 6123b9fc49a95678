#include "engine/text/url_text.h"

#include "platform/base/text/codepage.h"

#include <algorithm>

namespace {

constexpr std::string_view safe = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789"
                                  "$-_.!*'(),\"~^|`[]{}";
constexpr std::string_view digits = "0123456789abcdef";

void AppendEscaped(std::string& out, std::string_view bytes) {
    for (unsigned char byte : bytes) out += {'%', digits[byte >> 4], digits[byte & 0xF]};
}

// The value of a hexadecimal digit, or -1.
int DigitAt(std::string_view text, size_t at) {
    if (at >= text.size()) return -1;
    char digit = text[at] >= 'A' && text[at] <= 'F' ? static_cast<char>(text[at] + ('a' - 'A')) : text[at];
    size_t value = digits.find(digit);
    return value == digits.npos ? -1 : static_cast<int>(value);
}

std::string BytesToEncode(const DualString& text, UrlUtf8Mode mode) {
    if (text.IsWide()) return plat::Utf8FromWide(text.GetWide());
    return mode == UrlUtf8Mode::On ? plat::Utf8FromNarrow(text.GetMultiByte()) : text.GetMultiByte();
}

} // namespace

std::string UrlEncode(const DualString& text, bool encodeSlash, UrlUtf8Mode mode) {
    const std::string bytes = BytesToEncode(text, mode);
    bool isDoubleByte = !text.IsWide() && mode == UrlUtf8Mode::Off;
    std::string out;
    out.reserve(bytes.size());
    for (size_t at = 0, length; at < bytes.size(); at += length) {
        length = isDoubleByte ? plat::CharLength(bytes, at) : 1;
        if (bytes[at + length - 1] == '/') length = 1; // it parts folders, whatever the bytes before it are
        std::string_view character = std::string_view(bytes).substr(at, length);
        bool isSafe =
            length == 1 && (safe.find(bytes[at]) != safe.npos || (bytes[at] == '/' && !encodeSlash));
        if (isSafe) {
            out += character;
        } else {
            AppendEscaped(out, character);
        }
    }
    return out;
}

// Only what is escaped can be UTF-8: the text itself is narrow.
DualString UrlDecode(std::string_view text, UrlUtf8Mode mode) {
    std::string bytes;
    bytes.reserve(text.size());
    for (size_t at = 0; at < text.size();) {
        int high = text[at] == '%' ? DigitAt(text, at + 1) : -1;
        int low = high >= 0 ? DigitAt(text, at + 2) : -1;
        if (low >= 0) {
            bytes += static_cast<char>(high << 4 | low);
            at += 3;
        } else {
            const std::string_view character = text.substr(at, plat::CharLength(text, at));
            const bool isAscii = static_cast<unsigned char>(character[0]) < 0x80;
            if (isAscii || mode == UrlUtf8Mode::Off)
                bytes += character;
            else
                bytes += plat::Utf8FromNarrow(character);
            at += character.size();
        }
    }
    bytes.resize(std::min(bytes.find('\0'), bytes.size()));
    return mode == UrlUtf8Mode::On ? DualString(plat::WideFromUtf8(bytes)) : DualString(bytes);
}
