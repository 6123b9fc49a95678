#include "xml/dom/xml_markup.h"

#include "engine/text/escapes.h"
#include "engine/text/half_characters.h"
#include "xml/text/xml_escape.h"

std::string xmlNativeEncoding = "Shift_JIS";
const std::u16string xmlNativeEncodingW = u"ISO-8859-1";

namespace {

// Control characters that no XML may hold, not even as references.
constexpr bool IsForbidden(char16_t unit) {
    return unit < ' ' && unit != '\t' && unit != '\n' && unit != '\r';
}

// The character that shows the control character, which the loader of scripts' documents takes back.
std::string PictureOf(char16_t control) {
    constexpr std::string_view digits = "0123456789ABCDEF";
    return {'&', '#', 'x', '2', '4', digits[control >> 4], digits[control & 15], ';'};
}

std::optional<std::string> Mended(std::string_view text) {
    if (xmlIsAscii<std::string>(text)) return {}; // as most are
    return MendUnlessUtf8(text);
}
std::optional<std::u16string> Mended(std::u16string_view) {
    return {};
}

// What is escaped is never the second byte of a character.
template <class Text>
void AppendEscaped(Text& out, xmlView<Text> text, bool inAttribute) {
    const std::optional<Text> mended = Mended(text);
    if (mended) text = *mended;
    size_t written = 0;
    for (size_t at = 0; at < text.size(); ++at) {
        if (text[at] > '>') continue;
        const bool isForbidden = IsForbidden(text[at]);
        const std::string_view entity = XmlEntityOf(text[at], inAttribute);
        if (entity.empty() && !isForbidden) continue;
        out.append(text, written, at - written);
        xmlAppend(out, isForbidden ? PictureOf(text[at]) : entity);
        written = at + 1;
    }
    out.append(text, written);
}

// Where markup has no references, a blank stands for a control character.
template <class Text>
Text WithBlanks(xmlView<Text> data) {
    Text plain = Mended(data).value_or(Text(data));
    std::ranges::replace_if(plain, IsForbidden, ' ');
    return plain;
}

// Puts something between the characters of each pair.
template <class Text>
void AppendApart(Text& out, xmlView<Text> text, std::string_view first, char second,
                 std::string_view between) {
    size_t written = 0;
    for (size_t at = first.size(); at < text.size(); ++at) {
        if (text[at] != second || !xmlEquals<Text>(text.substr(at - first.size(), first.size()), first))
            continue;
        out.append(text, written, at - written);
        xmlAppend(out, between);
        written = at;
    }
    out.append(text, written);
}

} // namespace

template <class Text>
Text MarkupEscape(const Text& text) {
    Text out;
    AppendEscaped(out, text, false);
    return out;
}

template <class Text>
void xmlAppendText(Text& out, xmlView<Text> text) {
    AppendEscaped(out, text, false);
}

template <class Text>
void xmlAppendAttributeValue(Text& out, xmlView<Text> value) {
    AppendEscaped(out, value, true);
}

template <class Text>
void xmlAppendCDATA(Text& out, xmlView<Text> data) {
    if (std::ranges::any_of(data, IsForbidden)) return xmlAppendText(out, data);
    xmlAppend(out, "<![CDATA[");
    AppendApart(out, xmlView<Text>(Mended(data).value_or(Text(data))), "]]", '>', "]]><![CDATA[");
    xmlAppend(out, "]]>");
}

template <class Text>
void xmlAppendComment(Text& out, xmlView<Text> data) {
    AppendApart(out, xmlView<Text>(WithBlanks<Text>(data)), "-", '-', " ");
    if (!data.empty() && data.back() == '-') out += ' ';
}

template <class Text>
void xmlAppendInstruction(Text& out, xmlView<Text> data) {
    AppendApart(out, xmlView<Text>(WithBlanks<Text>(data)), "?", '>', " ");
}

template std::string MarkupEscape(const std::string&);
template void xmlAppendText(std::string&, std::string_view);
template void xmlAppendAttributeValue(std::string&, std::string_view);
template void xmlAppendCDATA(std::string&, std::string_view);
template void xmlAppendComment(std::string&, std::string_view);
template void xmlAppendInstruction(std::string&, std::string_view);

template std::u16string MarkupEscape(const std::u16string&);
template void xmlAppendText(std::u16string&, std::u16string_view);
template void xmlAppendAttributeValue(std::u16string&, std::u16string_view);
template void xmlAppendCDATA(std::u16string&, std::u16string_view);
template void xmlAppendComment(std::u16string&, std::u16string_view);
template void xmlAppendInstruction(std::u16string&, std::u16string_view);
