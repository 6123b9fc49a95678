// Puts nodes into document order during one evaluation. It numbers the nodes when that is first needed, and
// no more of them than needed.
#pragma once

#include "xml/xpath/xpath_value.h"

class xmlXPathNodeOrder {
public:
    // Every node must lie at or below the scope. Repeated nodes are left once.
    void Sort(xmlXPathNodes& nodes, xmlNode* scope);

    // Sorts, and leaves out nodes that lie below others. Attributes are no part of that and stay.
    void KeepOutermost(xmlXPathNodes& nodes, xmlNode* scope);

    // Leaves out what a walk through the document does not meet: detached trees and the texts of attributes.
    // All nodes must be of one tree.
    static void KeepInDocument(xmlXPathNodes& nodes);

private:
    void Number(xmlNode* scope);

    const xmlNode* numbered_ = nullptr; // everything at and below it has its number
};
