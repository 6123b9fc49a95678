// What the templates of this room need to know about their two kinds of text.
#pragma once

#include "platform/base/text/codepage.h"
#include "xml/dom/xml_markup.h"

#include <algorithm>
#include <string>
#include <string_view>

inline constexpr std::string_view xmlnsNamespace = "http://www.w3.org/2000/xmlns/";
inline constexpr std::string_view xmlPrefixNamespace = "http://www.w3.org/XML/1998/namespace";

template <class Text>
using xmlView = std::basic_string_view<typename Text::value_type>;

template <class Text>
bool xmlIsAscii(xmlView<Text> text) {
    typename Text::value_type bits = 0;
    for (const auto unit : text) bits |= unit;
    return (bits & ~0x7F) == 0;
}

template <class Text>
bool xmlEquals(xmlView<Text> text, std::string_view ascii) {
    return std::equal(text.begin(), text.end(), ascii.begin(), ascii.end());
}

inline void xmlAppend(std::string& text, std::string_view ascii) {
    text += ascii;
}
inline void xmlAppend(std::u16string& text, std::string_view ascii) {
    text.resize(text.size() + ascii.size()); // appending other units would make a string of them first
    std::copy(ascii.begin(), ascii.end(), text.end() - std::ssize(ascii));
}

template <class Text>
Text xmlMake(std::string_view ascii) {
    return Text(ascii.begin(), ascii.end());
}

template <class Text>
struct xmlWidth;

template <>
struct xmlWidth<std::string> {
    static std::u16string ToWide(std::string_view text) { return plat::FromNarrow(text); }
    static std::string FromWide(std::u16string_view text) { return plat::ToNarrow(text); }
    static void AppendUtf8(std::string& text, std::string_view utf8) {
        if (xmlIsAscii<std::string>(utf8))
            text.append(utf8);
        else
            text.append(plat::NarrowFromUtf8(utf8));
    }
    static size_t CharLength(std::string_view text, size_t offset) { return plat::CharLength(text, offset); }
    // Units of the character at the offset when it lies beyond the single bytes, else 0.
    static size_t WideLength(std::string_view text, size_t offset) {
        return plat::CharLength(text, offset) == 2 ? 2 : 0;
    }
    static const std::string& NativeEncoding() { return xmlNativeEncoding; }
};

template <>
struct xmlWidth<std::u16string> {
    static std::u16string_view ToWide(std::u16string_view text) { return text; }
    static std::u16string FromWide(std::u16string_view text) { return std::u16string(text); }
    static void AppendUtf8(std::u16string& text, std::string_view utf8) {
        if (xmlIsAscii<std::string>(utf8))
            xmlAppend(text, utf8);
        else
            text.append(plat::WideFromUtf8(utf8));
    }
    static size_t CharLength(std::u16string_view, size_t) { return 1; }
    static size_t WideLength(std::u16string_view text, size_t offset) { return text[offset] > 0xFF ? 1 : 0; }
    static const std::u16string& NativeEncoding() { return xmlNativeEncodingW; }
};

template <class Text>
Text xmlFromUtf8(std::string_view utf8) {
    Text text;
    xmlWidth<Text>::AppendUtf8(text, utf8);
    return text;
}
