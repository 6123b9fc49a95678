#include "xml/xpath/xpath_functions.h"

#include "engine/text/narrow_find.h"
#include "platform/base/text/codepage.h"
#include "xml/dom/xml_attr.h"
#include "xml/expression/xpath_token.h"

#include <algorithm>
#include <iterator>

using namespace xpath;

namespace {

using Arguments = std::vector<xmlXPathValue>;
using Result = std::optional<xmlXPathValue>;

Result Text(std::string_view text) {
    return xmlXPathValue(std::string(text));
}
Result Number(size_t number) {
    return xmlXPathValue(static_cast<int32_t>(number));
}

// The first argument, or else the text of the context node.
std::string TextOf(const xmlXPathContext& context, const Arguments& arguments) {
    return arguments.empty() ? context.Node()->GetText() : arguments[0].ToString();
}

Result Last(const xmlXPathContext& context, const Arguments&) {
    return xmlXPathValue(context.Size());
}
Result Position(const xmlXPathContext& context, const Arguments&) {
    return xmlXPathValue(context.Position());
}

Result Count(const xmlXPathContext&, const Arguments& arguments) {
    return Number(arguments[0].Nodes() ? arguments[0].Nodes()->size() : 0);
}

Result Id(const xmlXPathContext&, const Arguments&) {
    return {};
}

// A name of the argument's first node or of the context node.
template <class GetName>
Result NameOf(const xmlXPathContext& context, const Arguments& arguments, GetName getName) {
    if (arguments.empty()) return Text(getName(*context.Node()));
    const xmlXPathNodes* nodes = arguments[0].Nodes();
    if (!nodes) return {};
    return Text(nodes->empty() ? std::string_view() : getName(*nodes->front()));
}

Result LocalName(const xmlXPathContext& context, const Arguments& arguments) {
    return NameOf(context, arguments, [](const xmlNode& node) -> std::string_view {
        // Documents without namespaces have plain names only.
        bool isNamed = node.nodeType() == xmlNode::ELEMENT_NODE ||
                       node.nodeType() == xmlNode::ATTRIBUTE_NODE ||
                       node.nodeType() == xmlNode::PROCESSING_INSTRUCTION_NODE;
        return node.LocalName().empty() && isNamed ? node.NodeName() : node.LocalName();
    });
}

Result NamespaceURI(const xmlXPathContext& context, const Arguments& arguments) {
    return NameOf(context, arguments,
                  [](const xmlNode& node) -> std::string_view { return node.NamespaceURI(); });
}

Result NodeName(const xmlXPathContext& context, const Arguments& arguments) {
    return NameOf(context, arguments,
                  [](const xmlNode& node) -> std::string_view { return node.NodeName(); });
}

Result ToString(const xmlXPathContext& context, const Arguments& arguments) {
    return Text(TextOf(context, arguments));
}

Result Concat(const xmlXPathContext&, const Arguments& arguments) {
    std::string joined;
    for (const xmlXPathValue& argument : arguments) joined += argument.ToString();
    return Text(joined);
}

Result StartsWith(const xmlXPathContext&, const Arguments& arguments) {
    return xmlXPathValue(arguments[0].ToString().starts_with(arguments[1].ToString()));
}

Result Contains(const xmlXPathContext&, const Arguments& arguments) {
    return xmlXPathValue(FindCharacters(arguments[0].ToString(), arguments[1].ToString()) !=
                         std::string::npos);
}

Result SubstringBefore(const xmlXPathContext&, const Arguments& arguments) {
    std::string text = arguments[0].ToString();
    size_t found = FindCharacters(text, arguments[1].ToString());
    return Text(found == std::string::npos ? std::string() : text.substr(0, found));
}

Result SubstringAfter(const xmlXPathContext&, const Arguments& arguments) {
    std::string text = arguments[0].ToString(), mark = arguments[1].ToString();
    size_t found = FindCharacters(text, mark);
    return Text(found == std::string::npos ? std::string() : text.substr(found + mark.size()));
}

// Positions count from 1; what lies before the text uses up length.
Result Substring(const xmlXPathContext&, const Arguments& arguments) {
    std::string text = arguments[0].ToString();
    int32_t start = arguments[1].ToNumber();
    int64_t size = static_cast<int64_t>(text.size());
    int64_t begin = int64_t{start} - 1;
    int64_t end = arguments.size() > 2 ? begin + arguments[2].ToNumber() : size;
    begin = std::max<int64_t>(begin, 0);
    end = std::min(end, size);
    if (start == xmlXPathValue::NOT_A_NUMBER || begin >= end) return Text({});
    return Text(text.substr(static_cast<size_t>(begin), static_cast<size_t>(end - begin)));
}

// In bytes of code page 932 (kept: docs/xml.md).
Result StringLength(const xmlXPathContext& context, const Arguments& arguments) {
    return Number(TextOf(context, arguments).size());
}

Result NormalizeSpace(const xmlXPathContext& context, const Arguments& arguments) {
    std::string text = TextOf(context, arguments), normal;
    // No second byte of a character is a blank, so single bytes will do.
    for (size_t begin = 0; (begin = text.find_first_not_of(BLANKS, begin)) != std::string::npos;) {
        size_t end = std::min(text.find_first_of(BLANKS, begin), text.size());
        if (!normal.empty()) normal += ' ';
        normal.append(text, begin, end - begin);
        begin = end;
    }
    return Text(normal);
}

// The character of the second text that has the same place as the one sought in the first.
std::string_view Translated(std::string_view character, std::string_view from, std::string_view to) {
    while (!from.empty()) {
        size_t length = plat::CharLength(from, 0), translation = to.empty() ? 0 : plat::CharLength(to, 0);
        if (from.substr(0, length) == character) return to.substr(0, translation);
        from.remove_prefix(length);
        to.remove_prefix(translation);
    }
    return character;
}

Result Translate(const xmlXPathContext&, const Arguments& arguments) {
    std::string text = arguments[0].ToString(), from = arguments[1].ToString(), to = arguments[2].ToString();
    std::string translated;
    for (size_t i = 0, length; i < text.size(); i += length) {
        length = plat::CharLength(text, i);
        translated += Translated({text.data() + i, length}, from, to);
    }
    return Text(translated);
}

Result ToBoolean(const xmlXPathContext&, const Arguments& arguments) {
    return xmlXPathValue(arguments[0].ToBoolean());
}

Result Not(const xmlXPathContext&, const Arguments& arguments) {
    return xmlXPathValue(!arguments[0].ToBoolean());
}
Result True(const xmlXPathContext&, const Arguments&) {
    return xmlXPathValue(true);
}
Result False(const xmlXPathContext&, const Arguments&) {
    return xmlXPathValue(false);
}

bool EqualsWithoutCase(std::string_view left, std::string_view right) {
    auto lower = [](char c) { return c >= 'A' && c <= 'Z' ? static_cast<char>(c + 32) : c; };
    return std::equal(left.begin(), left.end(), right.begin(), right.end(),
                      [&](char a, char b) { return lower(a) == lower(b); });
}

// The nearest xml:lang decides, without its country.
Result Lang(const xmlXPathContext& context, const Arguments& arguments) {
    for (const xmlNode* node = context.Node(); node; node = node->GetParentNode()) {
        const xmlAttr* attribute = node->GetAttributeNode("xml:lang");
        if (!attribute) continue;
        std::string language = attribute->GetNodeValue();
        language.resize(std::min(language.find('-'), language.size()));
        return xmlXPathValue(EqualsWithoutCase(language, arguments[0].ToString()));
    }
    return xmlXPathValue(false);
}

Result ToNumber(const xmlXPathContext& context, const Arguments& arguments) {
    if (!arguments.empty()) return xmlXPathValue(arguments[0].ToNumber());
    return xmlXPathValue(xmlXPathValue::ParseNumber(context.Node()->GetText()));
}

// The whole number that a text begins with, else 0. Too many digits wrap around.
uint32_t LeadingNumber(const std::string& text) {
    size_t i = std::min(text.find_first_not_of(" \t\r\n\v\f"), text.size());
    bool isNegative = text.compare(i, 1, "-") == 0;
    if (isNegative || text.compare(i, 1, "+") == 0) ++i;
    uint32_t value = 0;
    for (; i < text.size() && text[i] >= '0' && text[i] <= '9'; ++i)
        value = value * 10 + static_cast<uint32_t>(text[i] - '0');
    return isNegative ? 0 - value : value;
}

Result Sum(const xmlXPathContext&, const Arguments& arguments) {
    if (!arguments[0].Nodes()) return {};
    uint32_t sum = 0;
    for (const xmlNode* node : *arguments[0].Nodes()) sum += LeadingNumber(node->GetText());
    return xmlXPathValue(static_cast<int32_t>(sum));
}

struct Function {
    int32_t kind;
    Result (*call)(const xmlXPathContext&, const Arguments&);
};

// Numbers are whole, so that nothing is left to round.
constexpr Function FUNCTIONS_BY_KIND[] = {{LAST, Last},
                                          {POSITION, Position},
                                          {COUNT, Count},
                                          {ID, Id},
                                          {LOCAL_NAME, LocalName},
                                          {NAMESPACE_URI, NamespaceURI},
                                          {NODE_NAME, NodeName},
                                          {TO_STRING, ToString},
                                          {CONCAT, Concat},
                                          {STARTS_WITH, StartsWith},
                                          {CONTAINS, Contains},
                                          {SUBSTRING_BEFORE, SubstringBefore},
                                          {SUBSTRING_AFTER, SubstringAfter},
                                          {SUBSTRING, Substring},
                                          {STRING_LENGTH, StringLength},
                                          {NORMALIZE_SPACE, NormalizeSpace},
                                          {TRANSLATE, Translate},
                                          {TO_BOOLEAN, ToBoolean},
                                          {NOT, Not},
                                          {TRUE_VALUE, True},
                                          {FALSE_VALUE, False},
                                          {LANG, Lang},
                                          {TO_NUMBER, ToNumber},
                                          {SUM, Sum},
                                          {FLOOR, ToNumber},
                                          {CEILING, ToNumber},
                                          {ROUND, ToNumber}};

} // namespace

std::optional<xmlXPathValue> xmlXPathCallFunction(int32_t function, const xmlXPathContext& context,
                                                  const std::vector<xmlXPathValue>& arguments) {
    auto isIt = [&](const Function& row) { return row.kind == function; };
    return std::find_if(std::begin(FUNCTIONS_BY_KIND), std::end(FUNCTIONS_BY_KIND), isIt)
        ->call(context, arguments);
}
