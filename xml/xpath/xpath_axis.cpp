#include "xml/xpath/xpath_axis.h"

#include "xml/dom/xml_document.h"
#include "xml/dom/xml_tree_walker.h"

#include <algorithm>

using namespace xpath;

namespace {

bool IsBlankText(const xmlNode& node) {
    return node.nodeType() == xmlNode::TEXT_NODE &&
           node.NodeValue().find_first_not_of(" \t\r\n") == std::string::npos;
}

class Collector {
public:
    Collector(const xmlXPathNodeTest& test, xmlXPathNodes& found) : test_(test), found_(found) {}

    void Take(xmlNode* node) {
        if (test_.Matches(*node) && !IsBlankText(*node)) found_.push_back(node);
    }
    void TakeParents(const xmlNode* node) {
        for (xmlNode* parent = node->GetParentNode(); parent; parent = parent->GetParentNode()) Take(parent);
    }
    // From one sibling up to another.
    void TakeSiblings(xmlNode* first, const xmlNode* end) {
        for (xmlNode* sibling = first; sibling != end; sibling = sibling->nextSibling()) Take(sibling);
    }
    void TakeAttributes(const xmlNode* node, bool declarationsOnly) {
        for (xmlNode* attribute : node->Attributes())
            if (!declarationsOnly || attribute->NamespaceURI() == "http://www.w3.org/2000/xmlns/")
                Take(attribute);
    }
    // What the walker still has before it, up to a node.
    void TakeWalk(xmlTreeWalker walker, const xmlNode* end = nullptr) {
        while (xmlNode* node = walker.NextNode()) {
            if (node == end) return;
            Take(node);
        }
    }

private:
    const xmlXPathNodeTest& test_;
    xmlXPathNodes& found_;
};

bool IsDetached(xmlNode* node) {
    return xmlXPathTop(node)->nodeType() != xmlNode::DOCUMENT_NODE;
}

void TakeSelfAndParents(xmlNode* node, Collector& collector) {
    if (IsDetached(node)) return;
    if (!xmlXPathIsAttributeText(*node)) collector.Take(node);
    collector.TakeParents(node);
}

void TakeSelfAndBelow(xmlNode* node, Collector& collector) {
    if (xmlXPathIsAttributeText(*node) || IsDetached(node)) return;
    collector.Take(node);
    if (node->nodeType() != xmlNode::ATTRIBUTE_NODE) collector.TakeWalk(xmlTreeWalker(node));
}

// Also what holds the node (kept: docs/xml.md).
void TakePreceding(const xmlNode* node, Collector& collector) {
    xmlDocument* document = node->ownerDocument();
    if (node == document) return;
    collector.Take(document);
    collector.TakeWalk(xmlTreeWalker(document), node);
}

// Also what the node holds (kept: docs/xml.md).
void TakeFollowing(xmlNode* node, Collector& collector) {
    if (node->nodeType() == xmlNode::ATTRIBUTE_NODE || xmlXPathIsAttributeText(*node) || IsDetached(node))
        return;
    xmlTreeWalker walker(node->ownerDocument());
    walker.current = node;
    collector.TakeWalk(walker);
}

} // namespace

xmlNode* xmlXPathTop(xmlNode* node) {
    while (xmlNode* parent = node->GetParentNode()) node = parent;
    return node;
}

void xmlXPathSelectAxis(int32_t axis, xmlNode* node, const xmlXPathNodeTest& test, xmlXPathNodes& found) {
    Collector collector(test, found);
    xmlNode* parent = node->parentNode();
    auto before = static_cast<std::ptrdiff_t>(found.size());
    switch (axis) {
    case ANCESTOR: return collector.TakeParents(node);
    case ANCESTOR_OR_SELF:
        TakeSelfAndParents(node, collector);
        std::reverse(found.begin() + before, found.end());
        return;
    case ATTRIBUTE: return collector.TakeAttributes(node, false);
    case CHILD: return collector.TakeSiblings(node->firstChild(), nullptr);
    case DESCENDANT: return collector.TakeWalk(xmlTreeWalker(node));
    case DESCENDANT_OR_SELF: return TakeSelfAndBelow(node, collector);
    case FOLLOWING: return TakeFollowing(node, collector);
    case FOLLOWING_SIBLING: return collector.TakeSiblings(node->nextSibling(), nullptr);
    case NAMESPACE: return collector.TakeAttributes(node, true);
    case PARENT:
        if (node->GetParentNode()) collector.Take(node->GetParentNode());
        return;
    case PRECEDING: return TakePreceding(node, collector);
    case PRECEDING_SIBLING:
        if (parent) collector.TakeSiblings(parent->firstChild(), node);
        return;
    default: return collector.Take(node);
    }
}
