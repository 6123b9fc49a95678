#include "tests/fuzz/fuzzer.h"
#include "xml/dom/xml_dom.h"
#include "xml/expression/xpath_exception.h"
#include "xml/xpath/xpath_evaluator.h"

#include <set>

namespace {

const FuzzCase::Texts expressions = {
    "//b[@c='x']/../b[2] | /a/b[last()]//text()", "(//b | a/@c)[position() mod 2 = 1]/ancestor-or-self::*",
    "a[count(b) > 1 and not(b/@c != 'x') or sum(b) - 3 * -2 div 1 &gt;= 7]",
    "descendant::b[concat(name(), translate(., 'xy', 'z'), substring('\x82\xA0\"', 2, 1))]/preceding::node()",
    "*[lang('ja')]/following-sibling::p:b[contains(normalize-space(string(.)), \"t\")]/@*"};
const FuzzCase::Texts tokens = {
    "[",    "]",     "(",     ")",        "//",     "/",      "@",   "..",    ".",    "|",
    " or ", " and ", " div ", " mod ",    "=",      "!=",     "<=",  "-",     "*",    "'",
    "\"",   "\\",    ",",     "::",       "self::", "[1]",    "[b]", "p:",    "\x81", "text()",
    "not(", "id(",   "&lt;",  "parent::", "last()", "node()", " ",   "name(", "(b)",  "2147483648"};

std::vector<xmlNode*> Select(const std::string& expression, xmlNode* context, xmlXPathNSResolver* resolver) {
    xmlXPathResult result;
    xmlXPathEvaluator::Evaluate(expression, context, resolver, xmlXPathResult::ANY_TYPE, result);
    std::vector<xmlNode*> nodes;
    for (int i = 0; i < result.GetSnapshotLength(); ++i) nodes.push_back(result.SnapshotItem(i));
    return nodes;
}

} // namespace

std::vector<FuzzCase> FuzzCases() {
    xmlTextReader reader("<a xmlns:p='u'><b c='x'/><b>y</b><p:b c='z'><b/>t<!--u--></p:b></a>");
    xmlParser parser;
    if (!parser.Parse(reader)) return {};
    const auto document = xmlAdopt(parser.DetachDocument());
    const auto resolver = xmlXPathEvaluator::CreateNSResolver(document->GetDocumentElement());
    // Every expression has a result or a proper error, and lists no node twice.
    const auto evaluates = [=](const std::string& expression) {
        try {
            const auto nodes = Select(expression, document.get(), resolver.get());
            return std::set(nodes.begin(), nodes.end()).size() == nodes.size();
        } catch (const xmlXPathException& e) {
            return e.position >= 0 && static_cast<size_t>(e.position) <= expression.size();
        } catch (const xmlDOMException& e) {
            return e.code == xmlDOMException::NAMESPACE_ERR;
        }
    };
    return {{"XPath", expressions, tokens, evaluates, 50'000}};
}
