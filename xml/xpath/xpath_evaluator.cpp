#include "xml/xpath/xpath_evaluator.h"

#include "xml/dom/xml_dom_exception.h"
#include "xml/expression/xpath_parser.h"
#include "xml/xpath/xpath_context.h"
#include "xml/xpath/xpath_node_order.h"

xmlXPathExpression::xmlXPathExpression(std::string_view text, xmlXPathNSResolver* resolver)
    : resolver_(resolver), program_(xmlXPathParser(resolver).Compile(text)) {}

xmlXPathResult& xmlXPathExpression::Evaluate(xmlNode* contextNode, int32_t type,
                                             xmlXPathResult& result) const {
    const xmlDocument* document = resolver_ ? resolver_->Document() : nullptr;
    if (!contextNode || (document && document != contextNode->ownerDocument()))
        throw xmlDOMException(xmlDOMException::WRONG_DOCUMENT_ERR, 0);
    xmlXPathNodeOrder order;
    xmlXPathContext context(contextNode, 0, 0, order);
    result.Assign(xmlXPathValue(context.EvaluateProgram(program_.Read())), type);
    return result;
}

std::unique_ptr<xmlXPathExpression> xmlXPathEvaluator::CreateExpression(std::string_view text,
                                                                        xmlXPathNSResolver* resolver) {
    return std::make_unique<xmlXPathExpression>(text, resolver);
}

xmlRef<xmlXPathNSResolver> xmlXPathEvaluator::CreateNSResolver(xmlNode* node) {
    return xmlRef<xmlXPathNSResolver>(new xmlXPathNodeNSResolver(node));
}

xmlXPathResult& xmlXPathEvaluator::Evaluate(std::string_view text, xmlNode* contextNode,
                                            xmlXPathNSResolver* resolver, int32_t type,
                                            xmlXPathResult& result) {
    return xmlXPathExpression(text, resolver).Evaluate(contextNode, type, result);
}
