// The thirteen directions in which a step of a path can go.
#pragma once

#include "xml/xpath/xpath_node_test.h"
#include "xml/xpath/xpath_value.h"

// Appends what lies on the axis of a node and passes the test, in the axis's own order. Blank texts are left
// out.
void xmlXPathSelectAxis(int32_t axis, xmlNode* node, const xmlXPathNodeTest& test, xmlXPathNodes& found);

// The root of a node's tree: its document, unless the tree is detached.
xmlNode* xmlXPathTop(xmlNode* node);

// A value of an attribute: walks through a document pass it by.
inline bool xmlXPathIsAttributeText(const xmlNode& node) {
    return node.parentNode() && node.parentNode()->nodeType() == xmlNode::ATTRIBUTE_NODE;
}
