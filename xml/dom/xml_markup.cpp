#include "xml/dom/xml_markup.h"

#include "engine/text/escapes.h"
#include "xml/text/xml_escape.h"

std::string xmlNativeEncoding = "Shift_JIS";
const std::u16string xmlNativeEncodingW = u"ISO-8859-1";

namespace {

template <class Text>
void AppendEscaped(Text& out, xmlView<Text> text, bool inAttribute) {
    size_t written = 0;
    for (size_t at = 0; at < text.size(); at += xmlWidth<Text>::CharLength(text, at)) {
        if (text[at] > '>') continue;
        const std::string_view entity = XmlEntityOf(text[at], inAttribute);
        if (entity.empty()) continue;
        out.append(text, written, at - written);
        xmlAppend(out, entity);
        written = at + 1;
    }
    out.append(text, written);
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
    AppendApart(out, data, "]]", '>', "]]><![CDATA[");
}

template <class Text>
void xmlAppendComment(Text& out, xmlView<Text> data) {
    AppendApart(out, data, "-", '-', " ");
    if (!data.empty() && data.back() == '-') out += ' ';
}

template <class Text>
void xmlAppendInstruction(Text& out, xmlView<Text> data) {
    AppendApart(out, data, "?", '>', " ");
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
