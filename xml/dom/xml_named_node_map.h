#pragma once

#include "xml/dom/xml_node.h"

#include <vector>

// The attributes of a node in the order in which they came, for those who hold them as one thing.
template <class Text>
class xmlBasicNamedNodeMap : public xmlBasicRefCounted<Text> {
public:
    explicit xmlBasicNamedNodeMap(xmlBasicNode<Text>& owner) : owner_(&owner) {}

    void AddRef() override;
    void Release() override;
    bool IsUnreferenced() const override;
    xmlBasicNode<Text>* GetParentNode() const override { return owner_; }

    int GetLength() const { return static_cast<int>(Items().size()); }
    xmlBasicNode<Text>* Item(int index) const;
    xmlBasicNode<Text>* GetNamedItem(const Text& name) const;
    xmlBasicNode<Text>* GetNamedItemNS(const Text& namespaceURI, const Text& localName) const;

    // These return the replaced item or null; the caller gets its reference.
    virtual xmlBasicNode<Text>* SetNamedItem(xmlBasicNode<Text>* node) = 0;
    virtual xmlBasicNode<Text>* SetNamedItemNS(xmlBasicNode<Text>* node) = 0;
    // The caller gets the reference of the removed item.
    virtual xmlBasicNode<Text>* RemoveNamedItem(const Text& name) = 0;
    virtual xmlBasicNode<Text>* RemoveNamedItemNS(const Text& namespaceURI, const Text& localName) = 0;

    auto begin() const { return owner_->Attributes().begin(); }
    auto end() const { return owner_->Attributes().end(); }

    // Where the script classes' iteration over the map stands.
    int cursor = 0;

protected:
    friend xmlBasicDocument<Text>;

    bool IsHeld() const { return this->refCount_ > 1; }
    const std::vector<xmlBasicNode<Text>*>& Items() const;

    xmlBasicNode<Text>* owner_;

private:
    mutable std::vector<xmlBasicNode<Text>*> items_; // listed for their numbers, empty after a change
};

template <class Text>
class xmlBasicAttributeMap : public xmlBasicNamedNodeMap<Text> {
public:
    using xmlBasicNamedNodeMap<Text>::xmlBasicNamedNodeMap;

    xmlBasicNode<Text>* SetNamedItem(xmlBasicNode<Text>* node) override;
    xmlBasicNode<Text>* SetNamedItemNS(xmlBasicNode<Text>* node) override;
    xmlBasicNode<Text>* RemoveNamedItem(const Text& name) override;
    xmlBasicNode<Text>* RemoveNamedItemNS(const Text& namespaceURI, const Text& localName) override;
    // One of the items; the caller gets its reference.
    xmlBasicNode<Text>* RemoveItem(xmlBasicNode<Text>* node);

private:
    xmlBasicElement<Text>& Owner() const { return static_cast<xmlBasicElement<Text>&>(*this->owner_); }
    void CheckNewItem(const xmlBasicNode<Text>* node) const;
    xmlBasicNode<Text>* Put(xmlBasicNode<Text>* node, xmlBasicNode<Text>* replaced);
};

extern template class xmlBasicNamedNodeMap<std::string>;
extern template class xmlBasicAttributeMap<std::string>;
extern template class xmlBasicNamedNodeMap<std::u16string>;
extern template class xmlBasicAttributeMap<std::u16string>;
