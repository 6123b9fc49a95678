// Goes along a location path, step by step, with all nodes that a step has found at once.
#pragma once

#include "xml/xpath/xpath_node_order.h"
#include "xml/xpath/xpath_node_test.h"

#include <functional>

// How far a step can get from a node.
enum class xmlXPathReach : uint8_t { BELOW, BELOW_PARENT, ANYWHERE };

class xmlXPathWalk {
public:
    // Sees what one step finds from one node, in the order of its axis, and may leave nodes out.
    using Filter = std::function<void(xmlXPathNodes&)>;

    xmlXPathWalk(xmlXPathNodes from, xmlXPathNodeOrder& order);

    void GoToRoot();
    void Go(int32_t axis, const xmlXPathNodeTest& test, const Filter& filter);

    // As the last step found them.
    xmlXPathNodes Nodes() && { return std::move(nodes_); }
    xmlXPathNodes NodesInDocumentOrder() &&;

private:
    void Arrange();
    void Widen(xmlXPathReach reach);
    xmlXPathNodes Collect(int32_t axis, const xmlXPathNodeTest& test, const Filter& filter);

    xmlXPathNodeOrder& order_;
    xmlXPathNodes nodes_;
    xmlNode* scope_ = nullptr; // all nodes lie at or below it
    // What is known of the nodes, so that most paths need no sorting.
    bool isOrdered_ = false; // they stand in document order
    bool isFlat_ = false;    // none lies below another
    bool mayRepeat_ = false;
};
