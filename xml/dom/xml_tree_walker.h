#pragma once

#include "xml/dom/xml_node.h"

// The node that follows in document order below the root; null after the last.
template <class Text>
xmlBasicNode<Text>* xmlNextNode(const xmlBasicNode<Text>* node, const xmlBasicNode<Text>* root) {
    if (node->firstChild()) return node->firstChild();
    while (node && node != root && !node->nextSibling()) node = node->parentNode();
    return node && node != root ? node->nextSibling() : nullptr;
}

// Walks the nodes below a root in document order, the root itself excluded. It holds no reference: the
// current node must stay alive. Setting current back to root starts again.
template <class Text>
class xmlBasicTreeWalker {
public:
    explicit xmlBasicTreeWalker(xmlBasicNode<Text>* root_) : current(root_), root(root_) {}
    static xmlBasicTreeWalker Create(xmlBasicNode<Text>* root) { return xmlBasicTreeWalker(root); }

    xmlBasicNode<Text>* NextNode() { return current = current ? xmlNextNode(current, root) : nullptr; }

    xmlBasicNode<Text>* current;
    xmlBasicNode<Text>* root;
};
