#include "xml/xpath/xpath_node_order.h"

#include "xml/dom/xml_attr.h"
#include "xml/dom/xml_tree_walker.h"
#include "xml/xpath/xpath_axis.h"

#include <algorithm>

namespace {

const xmlNode* LastBelow(const xmlNode* node) {
    while (node->lastChild()) node = node->lastChild();
    return node;
}

} // namespace

void xmlXPathNodeOrder::Sort(xmlXPathNodes& nodes, xmlNode* scope) {
    if (nodes.size() < 2) return;
    Number(scope);
    std::sort(nodes.begin(), nodes.end(), [](const xmlNode* left, const xmlNode* right) {
        return left->orderNumber < right->orderNumber;
    });
    nodes.erase(std::unique(nodes.begin(), nodes.end()), nodes.end());
}

void xmlXPathNodeOrder::KeepOutermost(xmlXPathNodes& nodes, xmlNode* scope) {
    if (nodes.size() < 2) return;
    Sort(nodes, scope);
    uint32_t covered = 0;
    std::erase_if(nodes, [&](const xmlNode* node) {
        if (node->nodeType() == xmlNode::ATTRIBUTE_NODE) return false;
        if (node->orderNumber <= covered) return true;
        covered = LastBelow(node)->orderNumber;
        return false;
    });
}

void xmlXPathNodeOrder::KeepInDocument(xmlXPathNodes& nodes) {
    if (nodes.empty()) return;
    if (xmlXPathTop(nodes.front())->nodeType() != xmlNode::DOCUMENT_NODE) nodes.clear();
    std::erase_if(nodes, [](const xmlNode* node) { return xmlXPathIsAttributeText(*node); });
}

void xmlXPathNodeOrder::Number(xmlNode* scope) {
    if (numbered_ && (numbered_ == scope || numbered_ == xmlXPathTop(scope))) return;
    numbered_ = scope;
    uint32_t number = 0;
    xmlTreeWalker walker(scope);
    for (const xmlNode* node = scope; node; node = walker.NextNode()) {
        node->orderNumber = ++number;
        for (const xmlNode* attribute : node->Attributes()) {
            attribute->orderNumber = ++number;
            // A text node that is made later takes the number after its attribute's.
            if (!static_cast<const xmlAttr*>(attribute)->HasTextNodes())
                ++number;
            else
                for (const xmlNode* text : attribute->Children()) text->orderNumber = ++number;
        }
    }
}
