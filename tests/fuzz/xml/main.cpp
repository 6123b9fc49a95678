#include "tests/fuzz/fuzzer.h"
#include "xml/dom/xml_dom.h"
#include "xml/text/xml_width.h"

namespace {

const FuzzCase::Texts documents = {
    "<?xml version='1.0' encoding='UTF-8'?><!DOCTYPE r [<!ENTITY e 'v<b/>'><!ATTLIST r d CDATA 'x'>]>"
    "<r a='&lt;&#10;'>t&e;<!-- c --><![CDATA[]]]]><?i j?>\r\n<s/></r><!--d-->",
    "<p:r xmlns:p='u' xmlns='v' p:a='1' b='2'><p:q xmlns:p='w'><c xmlns=''/></p:q>あ漢字ｱ</p:r>",
    "<?xml version='1.0' encoding='Shift_JIS'?><a>\x82\xA0\x83\x5C\xB1<\x95\x5C/></a>",
    "<?xml version='1.0' encoding='EUC-JP'?><a>\xA4\xA2\x8E\xB1\x8F\xB0\xA1</a>",
};
const FuzzCase::Texts markup = {
    "<x/>",        "<!--k-->",      "<![CDATA[]]>", "&#13;",        "&gt;",      "<?k -?>", "&#x2010;",  "-",
    "<a>",         "</a>",          "<!--",         "-->",          "<![CDATA[", "]]>",     "<?x ",      "?>",
    "&#0;",        "&#x1F600;",     "&e;",          " xmlns='",     "--",        "\"",      "'",         "<",
    " xmlns:p=''", "encoding='x' ", "\x81",         "\xEF\xBC\x9E", "]",         ":",       "<!DOCTYPE "};

const FuzzCase::Texts paths = {"/a/b[0]/@c", "//b[@c='x']/..", "a[b!=\"y\"][.<z]/#text", "*/@*", "./a"};
const FuzzCase::Texts pathTokens = {"[", "]",   "//", "..", "@",    "*", "'", "\"",
                                    "=", "[0]", "::", "<=", "\x81", "#", " "};

template <class Text>
xmlRef<xmlBasicDocument<Text>> Load(const std::string& xml) {
    xmlTextReader reader(xml.c_str());
    xmlBasicParser<Text> parser;
    try {
        if (parser.Parse(reader)) return xmlAdopt(parser.DetachDocument());
    } catch (const xmlBasicDOMException<Text>&) {
        // A name that this width cannot hold.
    }
    return {};
}

std::string ToUtf8(const std::string& text) {
    return plat::Utf8FromNarrow(text);
}
std::string ToUtf8(const std::u16string& text) {
    return plat::Utf8FromWide(text);
}

// What was loaded can be written and loaded again, and then stays the same.
template <class Text>
bool StaysTheSame(const std::string& xml) {
    const auto document = Load<Text>(xml);
    if (!document) return true;
    const auto again = Load<Text>(ToUtf8(document->GetContentXML()));
    if (!again) return false;
    const auto third = Load<Text>(ToUtf8(again->GetContentXML()));
    return third && third->GetXML() == again->GetXML() &&
           xmlAdopt(again->GetDocumentElement()->CloneNode(true))->GetText() ==
               third->GetDocumentElement()->GetText();
}

bool Selects(const std::string& path) {
    static const auto document = Load<std::string>("<a><b c='x'/><b>y</b><b c='z'><b/>t<!--u--></b></a>");
    return document->SelectNodes(path).empty() == !document->SelectSingleNode(path);
}

} // namespace

std::vector<FuzzCase> FuzzCases() {
    return {{"xmlParser", documents, markup, StaysTheSame<std::string>, 30'000},
            {"xmlParserW", documents, markup, StaysTheSame<std::u16string>, 30'000},
            {"SelectNodes", paths, pathTokens, Selects, 30'000}};
}
