#pragma once

#include "xml/xml_character_data.h"
#include "xml/xml_element.h"
#include "xml/xml_named_node_map.h"

#include <atomic>

template <class Text>
class xmlBasicDocumentFragment : public xmlBasicNode<Text> {
public:
    xmlBasicDocumentFragment() : xmlBasicNode<Text>(xmlNodeKinds::DOCUMENT_FRAGMENT_NODE) {}
    xmlBasicNode<Text>* CloneInto(xmlBasicDocument<Text>& document) const override;
};

// The root of a tree and the only source of its nodes.
template <class Text>
class xmlBasicDocument : public xmlBasicNode<Text> {
public:
    xmlBasicDocument();
    ~xmlBasicDocument() override;

    void AddRef() override;
    void Release() override;
    bool IsUnreferenced() const override { return holders_ == 0; }

    // Each new node is detached, and the caller gets a reference.
    xmlBasicElement<Text>* CreateElement(const Text& tagName);
    xmlBasicElement<Text>* CreateElementNS(const Text& namespaceURI, const Text& qualifiedName);
    xmlBasicAttr<Text>* CreateAttribute(const Text& name);
    xmlBasicAttr<Text>* CreateAttributeNS(const Text& namespaceURI, const Text& qualifiedName);
    xmlBasicText<Text>* CreateTextNode(const Text& data);
    xmlBasicComment<Text>* CreateComment(const Text& data);
    xmlBasicCDATASection<Text>* CreateCDATASection(const Text& data);
    xmlBasicProcessingInstruction<Text>* CreateProcessingInstruction(const Text& target, const Text& data);
    xmlBasicDocumentFragment<Text>* CreateDocumentFragment();
    // A copy of a node of any document; the caller gets a reference.
    xmlBasicNode<Text>* ImportNode(const xmlBasicNode<Text>* node, bool deep);

    // The first element child, or null.
    xmlBasicElement<Text>* GetDocumentElement() const;
    xmlBasicNodeList<Text> GetElementsByTagName(const Text& name);
    xmlBasicNodeList<Text> GetElementsByTagNameNS(const Text& namespaceURI, const Text& localName);
    // Matches the attribute that indexAttributeName names.
    xmlBasicElement<Text>* GetElementById(const Text& id);

    // The markup of the children, without a declaration.
    Text GetContentXML() const;
    void AppendStartMarkup(Text& out, int level) const override;

    Text indexAttributeName;
    Text documentURI;
    Text xmlEncoding; // as the loaded text declared it
    Text xmlVersion;

    // Detached trees of this document; they are freed as soon as nobody holds a node in them.
    int orphanCount() const { return orphans_; }
    void AddOrphan() { ++orphans_; }
    void ReleaseOrphan() { --orphans_; }

private:
    template <class>
    friend class xmlBasicNode;
    template <class>
    friend class xmlBasicNamedNodeMap;
    template <class>
    friend class xmlBasicAttributeMap;

    template <class Node>
    Node* Own(Node* node, const Text& name);
    void AddHolder();
    void DropHolder();
    // A node of this document lost its last holder outside the tree: frees what that kept alive.
    void NodeLetGo(xmlBasicNode<Text>* node);
    void ForgetCount() { countedTree_ = nullptr; }

    std::atomic<int> holders_ = 1; // of the document itself and of any node in it
    std::atomic<int> orphans_ = 0;
    // The detached tree whose held nodes were counted last, so that letting go of many of them walks it once.
    xmlBasicNode<Text>* countedTree_ = nullptr;
    int countedHeld_ = 0;
};

extern template class xmlBasicDocumentFragment<std::string>;
extern template class xmlBasicDocument<std::string>;
extern template class xmlBasicDocumentFragment<std::u16string>;
extern template class xmlBasicDocument<std::u16string>;
