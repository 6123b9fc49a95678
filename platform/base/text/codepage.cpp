#include "platform/base/text/codepage.h"

#include "codepage_tables.h"
#include "platform/base/text/ascii_run.h"

#include <algorithm>
#include <cstdint>
#include <cstring>

namespace plat {
namespace {

constexpr char16_t unknown = 0xFFFD;

bool IsHighSurrogate(char16_t unit) {
    return (unit & 0xFC00) == 0xD800;
}
bool IsLowSurrogate(char16_t unit) {
    return (unit & 0xFC00) == 0xDC00;
}

char16_t WideOfCode(unsigned code) {
    return wideOfCode[wideOfCodePages[code >> 8]][code & 0xFF];
}
char16_t CodeOfWide(char16_t unit) {
    return codeOfWide[codeOfWidePages[unit >> 8]][unit & 0xFF];
}

using plat::AsciiRun;
size_t AsciiRun(std::u16string_view text, size_t offset) {
    size_t end = offset;
    while (end < text.size() && text[end] < 0x80) ++end;
    return end - offset;
}

template <class To, class From>
size_t AppendAsciiRun(To& to, From from, size_t offset) {
    size_t count = AsciiRun(from, offset);
    size_t end = to.size();
    to.resize(end + count);
    std::copy_n(from.data() + offset, count, to.data() + end);
    return count;
}

void AppendCode(std::string& narrow, char16_t code) {
    if (code > 0xFF) narrow += static_cast<char>(code >> 8);
    narrow += static_cast<char>(code);
}

void AppendWide(std::u16string& wide, char32_t code) {
    if (code > 0xFFFF) {
        wide += static_cast<char16_t>(0xD7C0 + (code >> 10));
        wide += static_cast<char16_t>(0xDC00 + (code & 0x3FF));
    } else {
        wide += static_cast<char16_t>(code);
    }
}

void AppendUtf8(std::string& utf8, char32_t code) {
    if (code < 0x80) {
        utf8 += static_cast<char>(code);
        return;
    }
    int rest = code < 0x800 ? 1 : code < 0x10000 ? 2 : 3;
    utf8 += static_cast<char>((0xFF00 >> (rest + 1)) | (code >> (6 * rest)));
    while (rest-- > 0) utf8 += static_cast<char>(0x80 | ((code >> (6 * rest)) & 0x3F));
}

// The code point at the offset; moves the offset to the last unit of the character.
char32_t CodePointAt(std::u16string_view wide, size_t& offset) {
    char16_t unit = wide[offset];
    if (IsHighSurrogate(unit) && offset + 1 < wide.size() && IsLowSurrogate(wide[offset + 1]))
        return 0x10000 + ((unit & 0x3FFu) << 10) + (wide[++offset] & 0x3FFu);
    return IsHighSurrogate(unit) || IsLowSurrogate(unit) ? unknown : unit;
}

} // namespace

std::u16string FromNarrow(std::string_view narrow) {
    std::u16string wide;
    wide.reserve(narrow.size());
    for (size_t at = AppendAsciiRun(wide, narrow, 0); at < narrow.size();) {
        unsigned code = static_cast<unsigned char>(narrow[at]);
        size_t length = CharLength(narrow, at);
        if (length == 2) code = code << 8 | static_cast<unsigned char>(narrow[at + 1]);
        char16_t unit = WideOfCode(code);
        wide += unit || code == 0 ? unit : unknown;
        at += length;
        at += AppendAsciiRun(wide, narrow, at);
    }
    return wide;
}

std::string ToNarrow(std::u16string_view wide) {
    std::string narrow;
    narrow.reserve(wide.size());
    for (size_t at = AppendAsciiRun(narrow, wide, 0); at < wide.size(); ++at) {
        char32_t point = CodePointAt(wide, at);
        char16_t code = point > 0xFFFF ? 0 : CodeOfWide(static_cast<char16_t>(point));
        AppendCode(narrow, code || point == 0 ? code : u'?');
    }
    return narrow;
}

std::optional<std::string> ToNarrowExact(std::u16string_view wide) {
    std::string narrow = ToNarrow(wide);
    if (FromNarrow(narrow) != wide) return std::nullopt;
    return narrow;
}

std::string Utf8FromWide(std::u16string_view wide) {
    std::string utf8;
    utf8.reserve(wide.size());
    for (size_t at = AppendAsciiRun(utf8, wide, 0); at < wide.size(); ++at)
        AppendUtf8(utf8, CodePointAt(wide, at));
    return utf8;
}

Utf8Character Utf8At(std::string_view utf8, size_t offset) {
    auto byteAt = [&](size_t at) { return at < utf8.size() ? static_cast<unsigned char>(utf8[at]) : 0u; };
    unsigned first = byteAt(offset);
    if (first < 0x80) return {first, 1, true};
    int length = first >= 0xF0 ? 4 : first >= 0xE0 ? 3 : 2;
    if (first < 0xC2 || first > 0xF4) return {unknown, 1, false};
    // The second byte tells overlong forms, surrogates and codes beyond Unicode.
    unsigned low = first == 0xE0 ? 0xA0 : first == 0xF0 ? 0x90 : 0x80;
    unsigned high = first == 0xED ? 0x9F : first == 0xF4 ? 0x8F : 0xBF;
    char32_t code = first & (0x7F >> length);
    for (unsigned char taken = 1; taken < length; ++taken) {
        unsigned next = byteAt(offset + taken);
        if (next < low || next > high) return {unknown, taken, false};
        code = code << 6 | (next & 0x3F);
        low = 0x80;
        high = 0xBF;
    }
    return {code, static_cast<unsigned char>(length), true};
}

std::u16string WideFromUtf8(std::string_view utf8) {
    std::u16string wide;
    wide.reserve(utf8.size());
    for (size_t at = AppendAsciiRun(wide, utf8, 0); at < utf8.size();) {
        Utf8Character character = Utf8At(utf8, at);
        AppendWide(wide, character.code);
        at += character.length;
        at += AppendAsciiRun(wide, utf8, at);
    }
    return wide;
}

bool IsValidUtf8(std::string_view bytes) {
    for (size_t at = AsciiRun(bytes, 0); at < bytes.size(); at += AsciiRun(bytes, at)) {
        Utf8Character character = Utf8At(bytes, at);
        if (!character.isValid) return false;
        at += character.length;
    }
    return true;
}

std::string Utf8FromNarrow(std::string_view narrow) {
    if (AsciiRun(narrow, 0) == narrow.size()) return std::string(narrow);
    return Utf8FromWide(FromNarrow(narrow));
}

std::string NarrowFromUtf8(std::string_view utf8) {
    if (AsciiRun(utf8, 0) == utf8.size()) return std::string(utf8);
    return ToNarrow(WideFromUtf8(utf8));
}

} // namespace plat
