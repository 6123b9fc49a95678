// XPath as callers use it, in the manner of DOM Level 3: compile an expression once, evaluate it at many
// nodes. Whole numbers only; the paths of xmlNode::SelectNodes are a smaller language of their own.
#pragma once

#include "xml/expression/xpath_ns_resolver.h"
#include "xml/expression/xpath_program.h"
#include "xml/xpath/xpath_result.h"

class xmlXPathExpression {
public:
    // Without a resolver there are no namespaces. Throws xmlXPathException for a wrong expression, and
    // xmlDOMException NAMESPACE_ERR for a prefix that the resolver does not know.
    explicit xmlXPathExpression(std::string_view text, xmlXPathNSResolver* resolver = nullptr);

    // Fills the result, which stays as it was when the evaluation throws, and returns it. The node must
    // belong to the resolver's document.
    xmlXPathResult& Evaluate(xmlNode* contextNode, int32_t type, xmlXPathResult& result) const;

private:
    xmlRef<xmlXPathNSResolver> resolver_;
    xmlXPathProgram program_;
};

class xmlXPathEvaluator {
public:
    static std::unique_ptr<xmlXPathExpression> CreateExpression(std::string_view text,
                                                                xmlXPathNSResolver* resolver);
    static xmlRef<xmlXPathNSResolver> CreateNSResolver(xmlNode* node);
    static xmlXPathResult& Evaluate(std::string_view text, xmlNode* contextNode, xmlXPathNSResolver* resolver,
                                    int32_t type, xmlXPathResult& result);
};
