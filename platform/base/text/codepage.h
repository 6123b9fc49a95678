// Code page 932, the engine's narrow text, and its ways to and from Unicode.
#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace plat {

// The first byte of a two-byte character of code page 932.
constexpr bool IsLeadByte(unsigned char c) {
    return (c >= 0x81 && c <= 0x9F) || (c >= 0xE0 && c <= 0xFC);
}

constexpr bool IsTrailByte(unsigned char c) {
    return (c >= 0x40 && c <= 0x7E) || (c >= 0x80 && c <= 0xFC);
}

// Bytes of the character that begins at the offset: 2, or 1 for single bytes and halves. Records that were
// cut after so many bytes have halves, which must not take along the comma, the digit or the line end behind
// them.
constexpr size_t CharLength(std::string_view narrow, size_t offset) {
    const bool isWhole = offset + 1 < narrow.size() &&
                         IsLeadByte(static_cast<unsigned char>(narrow[offset])) &&
                         IsTrailByte(static_cast<unsigned char>(narrow[offset + 1]));
    return isWhole ? 2 : 1;
}

// A character (as CharLength cuts them) that stands for nothing becomes U+FFFD.
std::u16string FromNarrow(std::string_view narrow);

// Characters that code page 932 lacks become a similar one where there is one, else "?".
std::string ToNarrow(std::u16string_view wide);

// No value when a character has no exact counterpart.
std::optional<std::string> ToNarrowExact(std::u16string_view wide);

std::string Utf8FromWide(std::u16string_view wide); // lone surrogates become U+FFFD
std::u16string WideFromUtf8(std::string_view utf8); // wrong bytes become U+FFFD
bool IsValidUtf8(std::string_view bytes);

// The character at the offset: its code point, or U+FFFD for wrong bytes, and the bytes it takes.
struct Utf8Character {
    char32_t code;
    unsigned char length;
    bool isValid;
};
Utf8Character Utf8At(std::string_view utf8, size_t offset);

std::string Utf8FromNarrow(std::string_view narrow);
std::string NarrowFromUtf8(std::string_view utf8);

// Any code page by its number (932, 65001, 1200, 20932, 50220, 936, ...); no value for unknown ones.
// Wrong bytes become U+FFFD.
std::optional<std::u16string> FromCodePage(std::string_view bytes, int codePage);

// The same back, by the system's tables. Characters that the page lacks become "?".
std::string ToCodePage(std::u16string_view wide, int codePage);

} // namespace plat
