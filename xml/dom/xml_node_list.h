#pragma once

#include "xml/dom/xml_node.h"

#include <vector>

// A snapshot: it holds its nodes, and later changes to the tree do not change it.
template <class Text>
class xmlBasicNodeList {
public:
    xmlBasicNodeList() = default;
    xmlBasicNodeList(const xmlBasicNodeList& other);
    xmlBasicNodeList(xmlBasicNodeList&& other) noexcept : nodes_(std::move(other.nodes_)) {
        other.nodes_.clear();
    }
    xmlBasicNodeList& operator=(xmlBasicNodeList other) noexcept {
        nodes_.swap(other.nodes_);
        return *this;
    }
    virtual ~xmlBasicNodeList();

    void Append(xmlBasicNode<Text>* node);

    int GetLength() const { return static_cast<int>(nodes_.size()); }
    // Null outside of the list.
    xmlBasicNode<Text>* Item(int index) const;
    xmlBasicNode<Text>* operator[](size_t index) const { return nodes_[index]; }
    size_t size() const { return nodes_.size(); }
    bool empty() const { return nodes_.empty(); }
    auto begin() const { return nodes_.begin(); }
    auto end() const { return nodes_.end(); }

private:
    std::vector<xmlBasicNode<Text>*> nodes_;
};

extern template class xmlBasicNodeList<std::string>;
extern template class xmlBasicNodeList<std::u16string>;
