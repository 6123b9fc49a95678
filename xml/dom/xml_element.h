#pragma once

#include "xml/dom/xml_attr.h"
#include "xml/dom/xml_node.h"
#include "xml/dom/xml_node_list.h"

// Classes of their own for registered names derive from this one (xml_registry.h).
template <class Text>
class xmlBasicElement : public xmlBasicParentNode<Text> {
public:
    xmlBasicElement() : xmlBasicParentNode<Text>(xmlNodeKinds::ELEMENT_NODE) {}
    ~xmlBasicElement() override { attributes_.DeleteAll(); }

    bool IsElement() const override { return true; }
    Text GetTagName() const { return this->GetNodeName(); }

    // The value, or the empty text when the attribute is absent.
    Text GetAttribute(const Text& name) const;
    Text GetAttributeNS(const Text& namespaceURI, const Text& localName) const;
    Text GetAttributeByCode(int namespaceCode, int nameCode) const;
    bool HasAttribute(const Text& name) const { return this->GetAttributeNode(name) != nullptr; }
    bool HasAttributeNS(const Text& namespaceURI, const Text& localName) const;

    void SetAttribute(const Text& name, const Text& value);
    void SetAttributeNS(const Text& namespaceURI, const Text& qualifiedName, const Text& value);
    void RemoveAttribute(const Text& name);
    void RemoveAttributeNS(const Text& namespaceURI, const Text& localName);

    xmlBasicAttr<Text>* GetAttributeNodeNS(const Text& namespaceURI, const Text& localName) const;
    xmlBasicAttr<Text>* GetAttributeNodeByCode(int namespaceCode, int nameCode) const;
    // Adds one that belongs nowhere yet, and whose name is known to be free.
    xmlBasicAttr<Text>* TakeAttribute(std::unique_ptr<xmlBasicNode<Text>> attribute);
    // These return the replaced attribute or null; the caller gets its reference.
    xmlBasicAttr<Text>* SetAttributeNode(xmlBasicAttr<Text>* attribute);
    xmlBasicAttr<Text>* SetAttributeNodeNS(xmlBasicAttr<Text>* attribute);
    // Returns the attribute; the caller gets the reference that the element held.
    xmlBasicAttr<Text>* RemoveAttributeNode(xmlBasicAttr<Text>* attribute);

    xmlBasicNodeList<Text> GetElementsByTagName(const Text& name);
    xmlBasicNodeList<Text> GetElementsByTagNameNS(const Text& namespaceURI, const Text& localName);

    std::unique_ptr<xmlBasicNode<Text>> CloneInto(xmlBasicDocument<Text>& document) const override;
    void AppendStartMarkup(Text& out, int level) const override;
    void AppendEndMarkup(Text& out, int level) const override;

private:
    friend xmlBasicNode<Text>;
    friend xmlBasicDocument<Text>;
    friend xmlBasicAttributeMap<Text>;

    void LinkAttribute(xmlBasicNode<Text>* attribute);
    void UnlinkAttribute(xmlBasicNode<Text>* attribute);

    xmlBasicNodeChain<Text> attributes_;
    uint64_t treeStamp_ = 0; // see the document
};

extern template class xmlBasicElement<std::string>;
extern template class xmlBasicElement<std::u16string>;
