#include "xml/dom/xml_node_list.h"

template <class Text>
xmlBasicNodeList<Text>::Nodes::Nodes(const Nodes& other) : all(other.all) {
    for (xmlBasicNode<Text>* node : all) node->AddRef();
}

template <class Text>
xmlBasicNodeList<Text>::Nodes::~Nodes() {
    for (xmlBasicNode<Text>* node : all) node->Release();
}

template <class Text>
void xmlBasicNodeList<Text>::Append(xmlBasicNode<Text>* node) {
    if (!nodes_) nodes_ = std::make_shared<Nodes>();
    if (nodes_.use_count() > 1) nodes_ = std::make_shared<Nodes>(*nodes_);
    nodes_->all.push_back(node);
    node->AddRef();
}

template <class Text>
xmlBasicNode<Text>* xmlBasicNodeList<Text>::Item(int index) const {
    return index >= 0 && index < GetLength() ? begin()[index] : nullptr;
}

template class xmlBasicNodeList<std::string>;
template class xmlBasicNodeList<std::u16string>;
