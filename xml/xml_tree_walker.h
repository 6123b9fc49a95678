#pragma once

#include "xml/xml_node.h"

// Walks the nodes below a root in document order, the root itself excluded. It holds no reference: the
// current node must stay alive. Setting current back to root starts again.
template <class Text>
class xmlBasicTreeWalker {
public:
    explicit xmlBasicTreeWalker(xmlBasicNode<Text>* root_) : current(root_), root(root_) {}
    static xmlBasicTreeWalker Create(xmlBasicNode<Text>* root) { return xmlBasicTreeWalker(root); }

    xmlBasicNode<Text>* NextNode() {
        if (!current) return nullptr;
        if (current->firstChild()) return current = current->firstChild();
        return SkipChildren();
    }

    // The next node that is not below the current one.
    xmlBasicNode<Text>* SkipChildren() {
        while (current && current != root && !current->nextSibling()) current = current->parentNode();
        return current = current && current != root ? current->nextSibling() : nullptr;
    }

    xmlBasicNode<Text>* current;
    xmlBasicNode<Text>* root;
};
