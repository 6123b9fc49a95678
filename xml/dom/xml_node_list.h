#pragma once

#include "xml/dom/xml_node.h"

#include <memory>
#include <vector>

// A snapshot: it holds its nodes, and later changes to the tree do not change it. Copies share them.
template <class Text>
class xmlBasicNodeList {
public:
    void Append(xmlBasicNode<Text>* node);

    int GetLength() const { return static_cast<int>(size()); }
    // Null outside of the list.
    xmlBasicNode<Text>* Item(int index) const;
    xmlBasicNode<Text>* operator[](size_t index) const { return begin()[index]; }
    size_t size() const { return static_cast<size_t>(end() - begin()); }
    bool empty() const { return begin() == end(); }
    xmlBasicNode<Text>* const* begin() const { return nodes_ ? nodes_->all.data() : nullptr; }
    xmlBasicNode<Text>* const* end() const { return nodes_ ? begin() + nodes_->all.size() : nullptr; }

private:
    friend xmlBasicNode<Text>;

    struct Nodes {
        Nodes() = default;
        Nodes(const Nodes& other);
        Nodes& operator=(const Nodes&) = delete;
        ~Nodes();
        std::vector<xmlBasicNode<Text>*> all;
    };
    std::shared_ptr<Nodes> nodes_; // null: empty
};

extern template class xmlBasicNodeList<std::string>;
extern template class xmlBasicNodeList<std::u16string>;
