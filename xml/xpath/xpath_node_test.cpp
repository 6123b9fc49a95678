#include "xml/xpath/xpath_node_test.h"

using namespace xpath;

std::unique_ptr<xmlXPathNodeTest> xmlXPathNodeTest::Read(xmlXPathReader& program) {
    switch (program.Next().kind) { // for a name test, this is its prefix
    case NODE_TEST: return std::make_unique<xmlXPathTypeTest>(0);
    case TEXT_TEST: return std::make_unique<xmlXPathTypeTest>(xmlNode::TEXT_NODE);
    case COMMENT_TEST: return std::make_unique<xmlXPathTypeTest>(xmlNode::COMMENT_NODE);
    case INSTRUCTION_TEST: return std::make_unique<xmlXPathTypeTest>(xmlNode::PROCESSING_INSTRUCTION_NODE);
    default: break;
    }
    const std::string& localName = program.Next().text;
    return std::make_unique<xmlXPathNameTest>(localName, program.Next().text);
}

bool xmlXPathNameTest::Matches(const xmlNode& node) const {
    if (node.nodeType() == xmlNode::TEXT_NODE) return false;
    const std::string& namespaceURI = node.NamespaceURI();
    if (!namespaceURI_.empty())
        return namespaceURI == namespaceURI_ && (localName_.empty() || node.LocalName() == localName_);
    return localName_.empty() || (namespaceURI.empty() ? node.NodeName() : node.LocalName()) == localName_;
}
