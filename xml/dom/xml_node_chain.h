#pragma once

#include "xml/dom/xml_forward.h"

// Nodes that are linked to one another: the children of a node, the attributes of an element or the detached
// trees of a document.
template <class Text>
struct xmlBasicNodeChain {
    using Node = xmlBasicNode<Text>;

    class Iterator {
    public:
        explicit Iterator(Node* node) : node_(node) {}
        Node* operator*() const { return node_; }
        Iterator& operator++() {
            node_ = node_->next_;
            return *this;
        }
        bool operator==(const Iterator&) const = default;

    private:
        Node* node_;
    };
    Iterator begin() const { return Iterator(first); }
    Iterator end() const { return Iterator(nullptr); }
    bool empty() const { return !first; }

    void Append(Node* node) { Insert(node, nullptr); }
    // Null stands for the end.
    void Insert(Node* node, Node* before) {
        Node* previous = before ? before->previous_ : last;
        node->previous_ = previous;
        node->next_ = before;
        (previous ? previous->next_ : first) = node;
        (before ? before->previous_ : last) = node;
    }
    void Remove(Node* node) {
        (node->previous_ ? node->previous_->next_ : first) = node->next_;
        (node->next_ ? node->next_->previous_ : last) = node->previous_;
        node->previous_ = node->next_ = nullptr;
    }
    void DeleteAll() {
        while (Node* node = first) {
            first = node->next_;
            delete node;
        }
        last = nullptr;
    }

    Node* first = nullptr;
    Node* last = nullptr;
};
