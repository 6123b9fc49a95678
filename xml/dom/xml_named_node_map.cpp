#include "xml/dom/xml_named_node_map.h"

#include "xml/dom/xml_document.h"
#include "xml/dom/xml_dom_exception.h"

#include <algorithm>
#include <cassert>

template <class Text>
void xmlBasicNamedNodeMap<Text>::AddRef() {
    if (++this->refCount_ == 2) owner_->ownerDocument()->AddHolder();
}

template <class Text>
void xmlBasicNamedNodeMap<Text>::Release() {
    assert(IsHeld());
    if (--this->refCount_ == 1) owner_->ownerDocument()->LetGo(owner_);
}

template <class Text>
bool xmlBasicNamedNodeMap<Text>::IsUnreferenced() const {
    return !IsHeld() && std::all_of(Items().begin(), Items().end(),
                                    [](const xmlBasicNode<Text>* item) { return item->IsUnreferenced(); });
}

template <class Text>
const std::vector<xmlBasicNode<Text>*>& xmlBasicNamedNodeMap<Text>::Items() const {
    if (items_.empty())
        for (xmlBasicNode<Text>* item : *this) items_.push_back(item);
    return items_;
}

template <class Text>
xmlBasicNode<Text>* xmlBasicNamedNodeMap<Text>::Item(int index) const {
    return index >= 0 && index < GetLength() ? Items()[index] : nullptr;
}

template <class Text>
xmlBasicNode<Text>* xmlBasicNamedNodeMap<Text>::GetNamedItem(const Text& name) const {
    return owner_->GetAttributeNode(name);
}

template <class Text>
xmlBasicNode<Text>* xmlBasicNamedNodeMap<Text>::GetNamedItemNS(const Text& namespaceURI,
                                                               const Text& localName) const {
    for (xmlBasicNode<Text>* item : *this)
        if (item->IsNamed(namespaceURI, localName)) return item;
    return nullptr;
}

template <class Text>
void xmlBasicAttributeMap<Text>::CheckNewItem(const xmlBasicNode<Text>* node) const {
    using Error = xmlBasicDOMException<Text>;
    if (!node) throw Error(Error::NOT_FOUND_ERR);
    if (node->ownerDocument() != this->owner_->ownerDocument()) throw Error(Error::WRONG_DOCUMENT_ERR);
    // Only elements have attributes, and only those.
    if (node->nodeType() != xmlNodeKinds::ATTRIBUTE_NODE || !this->owner_->IsElement())
        throw Error(Error::HIERARCHY_REQUEST_ERR);
    if (node->container_ && node->container_ != this->owner_) throw Error(Error::INUSE_ATTRIBUTE_ERR);
}

template <class Text>
xmlBasicNode<Text>* xmlBasicAttributeMap<Text>::Put(xmlBasicNode<Text>* node, xmlBasicNode<Text>* replaced) {
    if (replaced) RemoveItem(replaced);
    if (node->container_) {
        // It was here already, under a name that another item had too.
        Owner().UnlinkAttribute(node);
    } else {
        node->ownerDocument()->ReleaseOrphan(node);
        ++node->refCount_;
    }
    Owner().LinkAttribute(node);
    return replaced;
}

template <class Text>
xmlBasicNode<Text>* xmlBasicAttributeMap<Text>::SetNamedItem(xmlBasicNode<Text>* node) {
    CheckNewItem(node);
    return Put(node, this->GetNamedItem(node->NodeName()));
}

template <class Text>
xmlBasicNode<Text>* xmlBasicAttributeMap<Text>::SetNamedItemNS(xmlBasicNode<Text>* node) {
    CheckNewItem(node);
    // Attributes made without namespaces have no local name, and all would replace each other.
    if (node->LocalName().empty()) return Put(node, this->GetNamedItem(node->NodeName()));
    return Put(node, this->GetNamedItemNS(node->NamespaceURI(), node->LocalName()));
}

template <class Text>
xmlBasicNode<Text>* xmlBasicAttributeMap<Text>::RemoveItem(xmlBasicNode<Text>* node) {
    if (!node || node->container_ != this->owner_ || node->nodeType() != xmlNodeKinds::ATTRIBUTE_NODE)
        throw xmlBasicDOMException<Text>(xmlDOMErrors::NOT_FOUND_ERR);
    const bool wasHeld = node->IsHeld();
    Owner().UnlinkAttribute(node);
    node->ownerDocument()->AddOrphan(node);
    if (!wasHeld) node->ownerDocument()->AddHolder();
    return node;
}

template <class Text>
xmlBasicNode<Text>* xmlBasicAttributeMap<Text>::RemoveNamedItem(const Text& name) {
    return RemoveItem(this->GetNamedItem(name));
}

template <class Text>
xmlBasicNode<Text>* xmlBasicAttributeMap<Text>::RemoveNamedItemNS(const Text& namespaceURI,
                                                                  const Text& localName) {
    return RemoveItem(this->GetNamedItemNS(namespaceURI, localName));
}

template class xmlBasicNamedNodeMap<std::string>;
template class xmlBasicAttributeMap<std::string>;
template class xmlBasicNamedNodeMap<std::u16string>;
template class xmlBasicAttributeMap<std::u16string>;
