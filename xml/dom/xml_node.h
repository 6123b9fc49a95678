#pragma once

#include "xml/dom/xml_name_table.h"
#include "xml/dom/xml_ref_counted.h"

#include <cstdint>
#include <memory>
#include <string_view>

struct xmlNodeKinds {
    static constexpr int16_t ELEMENT_NODE = 1;
    static constexpr int16_t ATTRIBUTE_NODE = 2;
    static constexpr int16_t TEXT_NODE = 3;
    static constexpr int16_t CDATA_SECTION_NODE = 4;
    static constexpr int16_t ENTITY_REFERENCE_NODE = 5;
    static constexpr int16_t ENTITY_NODE = 6;
    static constexpr int16_t PROCESSING_INSTRUCTION_NODE = 7;
    static constexpr int16_t COMMENT_NODE = 8;
    static constexpr int16_t DOCUMENT_NODE = 9;
    static constexpr int16_t DOCUMENT_TYPE_NODE = 10;
    static constexpr int16_t DOCUMENT_FRAGMENT_NODE = 11;
    static constexpr int16_t NOTATION_NODE = 12;
};

// What all nodes share. Nodes come from a document's factory methods only and stay with that document.
// Pointers that an operation returns are lent unless its comment says that the caller gets a reference, which
// it gives back with Release (or keeps in an xmlRef).
template <class Text>
class xmlBasicNode : public xmlBasicRefCounted<Text>, public xmlNodeKinds {
public:
    using Unit = typename Text::value_type;
    using View = std::basic_string_view<Unit>;

    ~xmlBasicNode() override;

    void AddRef() override;
    void Release() override;
    bool IsUnreferenced() const override;
    xmlBasicNode* GetParentNode() const override { return container_; }

    int16_t nodeType() const { return nodeType_; }
    xmlBasicDocument<Text>* ownerDocument() const { return ownerDocument_; }
    xmlBasicNode* parentNode() const { return nodeType_ == ATTRIBUTE_NODE ? nullptr : container_; }
    xmlBasicNode* firstChild() const { return firstChild_; }
    xmlBasicNode* lastChild() const { return lastChild_; }
    xmlBasicNode* nextSibling() const { return container_ ? nextSibling_ : nullptr; }
    xmlBasicNode* previousSibling() const { return container_ ? previousSibling_ : nullptr; }
    int16_t namespaceCode() const { return namespaceCode_; }
    int16_t nameCode() const { return nameCode_; }
    virtual bool IsElement() const { return false; }

    Text GetNodeName() const { return NodeName(); }
    Text GetNamespaceURI() const { return NamespaceURI(); }
    Text GetPrefix() const { return Prefix(); }
    Text GetLocalName() const { return LocalName(); }
    virtual Text GetNodeValue() const { return nodeValue_; }
    virtual void SetNodeValue(const Text& value) { nodeValue_ = value; }
    // The texts below this node in document order, those of comments included.
    virtual Text GetText() const;
    Text GetDocumentUrl() const;

    // The same texts without a copy; they hold until the node changes. An attribute has no NodeValue.
    const Text& NodeName() const { return name_->nodeName; }
    const Text& NodeValue() const { return nodeValue_; }
    const Text& NamespaceURI() const { return name_->namespaceURI; }
    const Text& Prefix() const { return name_->prefix; }
    const Text& LocalName() const { return name_->localName; }

    xmlBasicNode* InsertBefore(xmlBasicNode* newChild, xmlBasicNode* refChild);
    xmlBasicNode* AppendChild(xmlBasicNode* newChild);
    // The caller gets the reference that the parent held.
    xmlBasicNode* RemoveChild(xmlBasicNode* oldChild);
    // Returns the new child; the old one is released.
    xmlBasicNode* ReplaceChild(xmlBasicNode* newChild, xmlBasicNode* oldChild);
    // A detached copy in the same document; the caller gets a reference.
    xmlBasicNode* CloneNode(bool deep) const;
    // A copy without children in the given document, null for kinds that have none; the caller gets a
    // reference.
    virtual xmlBasicNode* CloneInto(xmlBasicDocument<Text>& document) const;
    // Joins adjacent texts into the last of them and removes blank texts below this node.
    xmlBasicNode* Normalize();

    xmlBasicNodeList<Text> GetChildNodes() const;
    // The map is made on first use; Attributes() leaves a missing one null.
    xmlBasicAttributeMap<Text>* GetAttributes();
    xmlBasicAttributeMap<Text>* Attributes() const { return attributes_.get(); }

    Text LookupNamespaceURI(const Text& prefix) const;
    Text LookupPrefix(const Text& namespaceURI) const;
    void SetPrefix(const Text& prefix);
    bool IsSupported(const Text& feature, const Text& version) const;

    // Node paths, see xml_path_selector.h.
    xmlBasicNode* SelectSingleNode(const Text& path);
    xmlBasicNodeList<Text> SelectNodes(const Text& path);

    // The markup of the node with everything below it. Classes that write themselves in another way override
    // the two Append operations.
    virtual Text GetXML(int level = 0) const;
    Text GetStartMarkup(int level = 0) const;
    Text GetEndMarkup(int level = 0) const;
    virtual void AppendStartMarkup(Text& out, int level) const;
    virtual void AppendEndMarkup(Text& out, int level) const;

    // The script object that stands for this node; the library neither counts nor follows it.
    void* scriptObject = nullptr;
    // A number for queries that sort nodes: free for use within one query, meaningless after it.
    mutable uint32_t orderNumber = 0;

protected:
    explicit xmlBasicNode(int16_t nodeType);
    // Elements below this node, in document order.
    xmlBasicNodeList<Text> ElementsNamed(const Text& name);
    xmlBasicNodeList<Text> ElementsNamedNS(const Text& namespaceURI, const Text& localName);
    // Deletes everything below this node.
    void DeleteChildren();

    Text nodeValue_;

private:
    friend xmlBasicDocument<Text>;
    friend xmlBasicAttributeMap<Text>;
    friend xmlBasicNamedNodeMap<Text>;
    friend xmlBasicAttr<Text>;
    friend xmlBasicElement<Text>;
    friend xmlBasicParser<Text>;
    friend xmlBasicDOMImplementation<Text>;

    bool IsNamed(const Text& namespaceURI, const Text& localName) const {
        return LocalName() == localName && NamespaceURI() == namespaceURI;
    }
    template <class Matches>
    xmlBasicNodeList<Text> ElementsBelow(Matches matches);
    bool CanHaveChild(const xmlBasicNode* child) const;
    void CheckNewChild(const xmlBasicNode* newChild) const;
    void Insert(xmlBasicNode* newChild, xmlBasicNode* before);
    void MoveFragmentChildren(xmlBasicNode* fragment, xmlBasicNode* before);
    void Link(xmlBasicNode* child, xmlBasicNode* before);
    void Unlink(xmlBasicNode* child);
    // Appends a new node and takes over the reference that its factory method handed out.
    void TakeNew(xmlBasicNode* child);
    void CopyChildren(const xmlBasicNode& source, xmlBasicDocument<Text>& document);

    // Held by somebody besides the container.
    bool IsHeld() const { return this->refCount_ > (container_ ? 1 : 0); }
    int CountHeld() const;

    uint64_t treeStamp_ = 0; // see the document
    int16_t nodeType_;
    int16_t namespaceCode_ = 0;
    int16_t nameCode_ = 0;
    xmlBasicDocument<Text>* ownerDocument_ = nullptr;
    // The parent, or an attribute's owner element. While it is null the sibling links belong to the
    // document's list of detached trees.
    xmlBasicNode* container_ = nullptr;
    xmlBasicNode* firstChild_ = nullptr;
    xmlBasicNode* lastChild_ = nullptr;
    xmlBasicNode* nextSibling_ = nullptr;
    xmlBasicNode* previousSibling_ = nullptr;
    const xmlBasicName<Text>* name_; // kept by the document
    std::unique_ptr<xmlBasicAttributeMap<Text>> attributes_;
};

extern template class xmlBasicNode<std::string>;
extern template class xmlBasicNode<std::u16string>;
