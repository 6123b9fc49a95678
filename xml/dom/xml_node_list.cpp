#include "xml/dom/xml_node_list.h"

template <class Text>
xmlBasicNodeList<Text>::xmlBasicNodeList(const xmlBasicNodeList& other) : nodes_(other.nodes_) {
    for (xmlBasicNode<Text>* node : nodes_) node->AddRef();
}

template <class Text>
xmlBasicNodeList<Text>::~xmlBasicNodeList() {
    for (xmlBasicNode<Text>* node : nodes_) node->Release();
}

template <class Text>
void xmlBasicNodeList<Text>::Append(xmlBasicNode<Text>* node) {
    nodes_.push_back(node);
    node->AddRef();
}

template <class Text>
xmlBasicNode<Text>* xmlBasicNodeList<Text>::Item(int index) const {
    return index >= 0 && index < GetLength() ? nodes_[index] : nullptr;
}

template class xmlBasicNodeList<std::string>;
template class xmlBasicNodeList<std::u16string>;
