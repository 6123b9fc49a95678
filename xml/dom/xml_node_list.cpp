#include "xml/dom/xml_node_list.h"

template <class Text>
xmlBasicNodeList<Text>::Nodes::Nodes(const Nodes& other, size_t count)
    : all(other.all.begin(), other.all.begin() + static_cast<ptrdiff_t>(count)) {}

template <class Text>
xmlBasicNodeList<Text>::Nodes::~Nodes() {
    if (!areHeld) return;
    for (Node* node : all) node->Release();
}

template <class Text>
void xmlBasicNodeList<Text>::Nodes::Hold() {
    if (areHeld) return;
    for (Node* node : all) node->AddRef();
    areHeld = true;
}

template <class Text>
void xmlBasicNodeList<Text>::Append(Node* node) {
    if (!nodes_) nodes_ = std::make_shared<Nodes>();
    if (nodes_.use_count() > 1) nodes_ = std::make_shared<Nodes>(*nodes_, size_);
    nodes_->Hold();
    nodes_->all.push_back(node);
    node->AddRef();
    ++size_;
}

template <class Text>
xmlBasicNode<Text>* xmlBasicNodeList<Text>::Item(int index) const {
    return index >= 0 && index < GetLength() ? (*this)[static_cast<size_t>(index)] : nullptr;
}

template class xmlBasicNodeList<std::string>;
template class xmlBasicNodeList<std::u16string>;
