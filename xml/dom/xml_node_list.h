#pragma once

#include "xml/dom/xml_node.h"
#include "xml/dom/xml_ref.h"

#include <memory>
#include <vector>

// A snapshot: later changes to the tree do not change it. Lists that begin with the same nodes share them.
template <class Text>
class xmlBasicNodeList {
public:
    using Node = xmlBasicNode<Text>;

    // Steps by place, since a list with more of the same nodes can grow meanwhile.
    class Iterator {
    public:
        Iterator(const xmlBasicNodeList& list, size_t at) : list_(&list), at_(at) {}
        Node* operator*() const { return (*list_)[at_]; }
        Iterator& operator++() {
            ++at_;
            return *this;
        }
        bool operator==(const Iterator& other) const { return at_ == other.at_; }

    private:
        const xmlBasicNodeList* list_;
        size_t at_;
    };

    xmlBasicNodeList() = default;
    xmlBasicNodeList(const xmlBasicNodeList&) = default;
    xmlBasicNodeList(xmlBasicNodeList&&) = default;
    xmlBasicNodeList& operator=(xmlBasicNodeList other) noexcept {
        std::swap(top_, other.top_);
        std::swap(nodes_, other.nodes_);
        std::swap(size_, other.size_);
        return *this;
    }
    void Append(Node* node);

    int GetLength() const { return static_cast<int>(size_); }
    // Null outside of the list.
    Node* Item(int index) const;
    Node* operator[](size_t index) const { return nodes_->all[index]; }
    size_t size() const { return size_; }
    bool empty() const { return size_ == 0; }
    Iterator begin() const { return {*this, 0}; }
    Iterator end() const { return {*this, size_}; }

private:
    friend xmlBasicKeptQueries<Text>;

    // While the tree stays as it is, whoever holds its top has all nodes; only then must each be held. So a
    // list that goes at once, as in `childNodes.item(i)`, costs nothing for each node.
    struct Nodes {
        Nodes() = default;
        Nodes(const Nodes& other, size_t count);
        Nodes(const Nodes&) = delete;
        Nodes& operator=(const Nodes&) = delete;
        ~Nodes();
        void Hold();

        std::vector<Node*> all;
        bool areHeld = false;
    };
    xmlBasicNodeList(std::shared_ptr<Nodes> nodes, Node* top)
        : top_(top), nodes_(std::move(nodes)), size_(nodes_->all.size()) {}

    xmlRef<Node> top_;             // goes last, with the whole tree perhaps
    std::shared_ptr<Nodes> nodes_; // null: empty
    size_t size_ = 0;
};

extern template class xmlBasicNodeList<std::string>;
extern template class xmlBasicNodeList<std::u16string>;
