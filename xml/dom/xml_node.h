#pragma once

#include "xml/dom/xml_name_table.h"
#include "xml/dom/xml_node_chain.h"
#include "xml/dom/xml_ref_counted.h"
#include "xml/dom/xml_value.h"

#include <cstdint>
#include <memory>
#include <new>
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

// What all nodes share: a document can have millions, so whatever only some kinds need stands in their
// classes. Nodes come from a document's factory methods only and stay with that document. Pointers that an
// operation returns are lent unless its comment says that the caller gets a reference, which it gives back
// with Release (or keeps in an xmlRef).
template <class Text>
class xmlBasicNode : public xmlBasicRefCounted<Text>, public xmlNodeKinds {
public:
    using Unit = typename Text::value_type;
    using View = std::basic_string_view<Unit>;
    using Chain = xmlBasicNodeChain<Text>;

    ~xmlBasicNode() override;
    // Loaded nodes lie in the memory of their document, which keeps their places until it goes.
    static void operator delete(xmlBasicNode* node, std::destroying_delete_t);

    void AddRef() override;
    void Release() override;
    bool IsUnreferenced() const override;
    xmlBasicNode* GetParentNode() const override { return container_; }

    int16_t nodeType() const { return nodeType_; }
    xmlBasicDocument<Text>* ownerDocument() const { return ownerDocument_; }
    xmlBasicNode* parentNode() const { return nodeType_ == ATTRIBUTE_NODE ? nullptr : container_; }
    xmlBasicNode* firstChild() const { return Children().first; }
    xmlBasicNode* lastChild() const { return Children().last; }
    xmlBasicNode* nextSibling() const { return parentNode() ? next_ : nullptr; }
    xmlBasicNode* previousSibling() const { return parentNode() ? previous_ : nullptr; }
    // Empty for the kinds that have none.
    const Chain& Children() const;
    const Chain& Attributes() const;
    xmlBasicAttr<Text>* GetAttributeNode(const Text& name) const;
    int16_t namespaceCode() const { return namespaceCode_; }
    int16_t nameCode() const { return nameCode_; }
    virtual bool IsElement() const { return false; }

    Text GetNodeName() const { return NodeName(); }
    Text GetNamespaceURI() const { return NamespaceURI(); }
    Text GetPrefix() const { return Prefix(); }
    Text GetLocalName() const { return LocalName(); }
    virtual Text GetNodeValue() const;
    virtual void SetNodeValue(const Text& value);
    // The texts below this node in document order, those of comments included.
    virtual Text GetText() const;
    Text GetDocumentUrl() const;

    // The same texts without a copy; they hold until the node changes. Only texts, comments and instructions
    // have a NodeValue.
    const Text& NodeName() const { return name_->nodeName; }
    View NodeValue() const;
    const Text& NamespaceURI() const { return name_->namespaceURI; }
    const Text& Prefix() const { return name_->prefix; }
    const Text& LocalName() const { return name_->localName; }

    xmlBasicNode* InsertBefore(xmlBasicNode* newChild, xmlBasicNode* refChild);
    xmlBasicNode* AppendChild(xmlBasicNode* newChild);
    // Appends a node that belongs nowhere yet.
    xmlBasicNode* Take(std::unique_ptr<xmlBasicNode> child);
    // The caller gets the reference that the parent held.
    xmlBasicNode* RemoveChild(xmlBasicNode* oldChild);
    // Returns the new child; the old one is released.
    xmlBasicNode* ReplaceChild(xmlBasicNode* newChild, xmlBasicNode* oldChild);
    // A detached copy in the same document; the caller gets a reference.
    xmlBasicNode* CloneNode(bool deep) const;
    // A copy without children for the given document, null for kinds that have none. It belongs nowhere yet.
    virtual std::unique_ptr<xmlBasicNode> CloneInto(xmlBasicDocument<Text>& document) const;
    // Joins adjacent texts into the last of them and removes blank texts below this node.
    xmlBasicNode* Normalize();

    xmlBasicNodeList<Text> GetChildNodes() const;
    // For those who hold the attributes as one thing.
    xmlBasicAttributeMap<Text>* GetAttributes();

    Text LookupNamespaceURI(const Text& prefix) const;
    Text LookupPrefix(const Text& namespaceURI) const;
    void SetPrefix(const Text& prefix);
    bool IsSupported(const Text& feature, const Text& version) const;

    // The child at a place among those with this name, or among all when there is none; null behind the last.
    xmlBasicNode* ChildAt(const Text* name, size_t place) const;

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

    // A number for queries that sort nodes: free for use within one query, meaningless after it.
    mutable uint32_t orderNumber = 0;
    // The script object that stands for this node; the library neither counts nor follows it.
    void* scriptObject = nullptr;

protected:
    explicit xmlBasicNode(int16_t nodeType);
    // Elements below this node, in document order.
    xmlBasicNodeList<Text> ElementsNamed(const Text& name);
    xmlBasicNodeList<Text> ElementsNamedNS(const Text& namespaceURI, const Text& localName);

private:
    friend Chain;
    friend xmlBasicDocument<Text>;
    friend xmlBasicAttributeMap<Text>;
    friend xmlBasicNamedNodeMap<Text>;
    friend xmlBasicParentNode<Text>;
    friend xmlBasicAttr<Text>;
    friend xmlBasicElement<Text>;
    friend xmlBasicParser<Text>;

    bool IsNamed(const Text& namespaceURI, const Text& localName) const {
        return LocalName() == localName && NamespaceURI() == namespaceURI;
    }
    bool CanHaveChild(const xmlBasicNode* child) const;
    void CheckNewChild(const xmlBasicNode* newChild) const;
    void Insert(xmlBasicNode* newChild, xmlBasicNode* before);
    void MoveFragmentChildren(xmlBasicNode* fragment, xmlBasicNode* before);
    void Link(xmlBasicNode* child, xmlBasicNode* before);
    void Unlink(xmlBasicNode* child);
    void CopyChildren(const xmlBasicNode& source, xmlBasicDocument<Text>& document);

    // Held by somebody besides the container.
    bool IsHeld() const { return this->refCount_ > (container_ ? 1 : 0); }
    int CountHeld() const;

    template <int16_t... kinds>
    bool IsOneOf() const {
        return ((1 << nodeType_) & ((1 << kinds) | ...)) != 0;
    }
    void MakeTextOfAttribute() const;

    int16_t nodeType_;
    int16_t namespaceCode_ = 0;
    int16_t nameCode_ = 0;
    bool isInDocumentMemory_ = false;
    bool hasRareParts_ = false; // see the document
    xmlBasicDocument<Text>* ownerDocument_ = nullptr;
    // The parent, or an attribute's owner element. While it is null the node belongs to the document's chain
    // of detached trees.
    xmlBasicNode* container_ = nullptr;
    xmlBasicNode* next_ = nullptr;
    xmlBasicNode* previous_ = nullptr;
    const xmlBasicName<Text>* name_; // kept by the document
};

// The nodes that can have children.
template <class Text>
class xmlBasicParentNode : public xmlBasicNode<Text> {
public:
    ~xmlBasicParentNode() override { DeleteChildren(); }

protected:
    using xmlBasicNode<Text>::xmlBasicNode;
    void DeleteChildren();

private:
    friend xmlBasicNode<Text>;
    friend xmlBasicDocument<Text>;
    friend xmlBasicAttr<Text>;

    xmlBasicNodeChain<Text> children_;
};

// The nodes that hold a text of their own instead.
template <class Text>
class xmlBasicDataNode : public xmlBasicNode<Text> {
public:
    Text GetNodeValue() const override { return Text(value_.Get()); }
    void SetNodeValue(const Text& value) override;

protected:
    using xmlBasicNode<Text>::xmlBasicNode;
    Text& ChangeValue();

private:
    void TellAttribute() const; // which this is the text of

    friend xmlBasicNode<Text>;
    friend xmlBasicDocument<Text>;
    friend xmlBasicAttr<Text>;

    xmlBasicValue<Text> value_;
};

template <class Text>
inline const xmlBasicNodeChain<Text>& xmlBasicNode<Text>::Children() const {
    static constexpr Chain none;
    if (!IsOneOf<ELEMENT_NODE, ATTRIBUTE_NODE, DOCUMENT_NODE, DOCUMENT_FRAGMENT_NODE>()) return none;
    if (nodeType_ == ATTRIBUTE_NODE) MakeTextOfAttribute();
    return static_cast<const xmlBasicParentNode<Text>*>(this)->children_;
}

template <class Text>
inline std::basic_string_view<typename Text::value_type> xmlBasicNode<Text>::NodeValue() const {
    if (!IsOneOf<TEXT_NODE, CDATA_SECTION_NODE, COMMENT_NODE, PROCESSING_INSTRUCTION_NODE>()) return {};
    return static_cast<const xmlBasicDataNode<Text>*>(this)->value_.Get();
}

extern template class xmlBasicNode<std::string>;
extern template class xmlBasicParentNode<std::string>;
extern template class xmlBasicDataNode<std::string>;
extern template class xmlBasicNode<std::u16string>;
extern template class xmlBasicParentNode<std::u16string>;
extern template class xmlBasicDataNode<std::u16string>;
