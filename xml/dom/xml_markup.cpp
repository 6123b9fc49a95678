#include "xml/dom/xml_markup.h"

#include "xml/text/xml_escape.h"

std::string xmlNativeEncoding = "Shift_JIS";
const std::u16string xmlNativeEncodingW = u"ISO-8859-1";

namespace {

template <class Unit>
std::string_view EntityOf(Unit unit, bool inAttribute) {
    switch (unit) {
    case '"': return "&quot;";
    case '&': return "&amp;";
    case '<': return "&lt;";
    case '>': return "&gt;";
    case '\t': return inAttribute ? "&#9;" : "";
    case '\n': return inAttribute ? "&#10;" : "";
    case '\r': return inAttribute ? "&#13;" : "";
    }
    return "";
}

template <class Text>
void AppendEscaped(Text& out, const Text& text, bool inAttribute) {
    size_t written = 0;
    for (size_t at = 0; at < text.size(); at += xmlWidth<Text>::CharLength(text, at)) {
        if (text[at] > '>') continue;
        const std::string_view entity = EntityOf(text[at], inAttribute);
        if (entity.empty()) continue;
        out.append(text, written, at - written);
        xmlAppend(out, entity);
        written = at + 1;
    }
    out.append(text, written);
}

// Puts something between the characters of each pair.
template <class Text>
void AppendApart(Text& out, const Text& text, std::string_view first, char second, std::string_view between) {
    size_t written = 0;
    for (size_t at = first.size(); at < text.size(); ++at) {
        if (text[at] != second ||
            !xmlEquals<Text>(xmlView<Text>(text).substr(at - first.size(), first.size()), first))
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
void xmlAppendText(Text& out, const Text& text) {
    AppendEscaped(out, text, false);
}

template <class Text>
void xmlAppendAttributeValue(Text& out, const Text& value) {
    AppendEscaped(out, value, true);
}

template <class Text>
void xmlAppendCDATA(Text& out, const Text& data) {
    AppendApart(out, data, "]]", '>', "]]><![CDATA[");
}

template <class Text>
void xmlAppendComment(Text& out, const Text& data) {
    AppendApart(out, data, "-", '-', " ");
    if (!data.empty() && data.back() == '-') out += ' ';
}

template <class Text>
void xmlAppendInstruction(Text& out, const Text& data) {
    AppendApart(out, data, "?", '>', " ");
}

template std::string MarkupEscape(const std::string&);
template void xmlAppendText(std::string&, const std::string&);
template void xmlAppendAttributeValue(std::string&, const std::string&);
template void xmlAppendCDATA(std::string&, const std::string&);
template void xmlAppendComment(std::string&, const std::string&);
template void xmlAppendInstruction(std::string&, const std::string&);

template std::u16string MarkupEscape(const std::u16string&);
template void xmlAppendText(std::u16string&, const std::u16string&);
template void xmlAppendAttributeValue(std::u16string&, const std::u16string&);
template void xmlAppendCDATA(std::u16string&, const std::u16string&);
template void xmlAppendComment(std::u16string&, const std::u16string&);
template void xmlAppendInstruction(std::u16string&, const std::u16string&);
