#pragma once

#include "xml/dom/xml_character_data.h"
#include "xml/dom/xml_element.h"
#include "xml/dom/xml_named_node_map.h"
#include "xml/dom/xml_registry.h"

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

    // Detached trees of this document. One is freed as soon as nobody holds a node in it.
    int orphanCount() const { return orphanCount_; }

private:
    friend xmlBasicNode<Text>;
    friend xmlBasicNamedNodeMap<Text>;
    friend xmlBasicAttributeMap<Text>;
    friend xmlBasicParser<Text>;

    using Name = xmlBasicName<Text>;

    template <class Node>
    Node* Own(std::unique_ptr<Node> node);
    template <class Node>
    Node* MakeData(const Text& data);
    xmlBasicElement<Text>* MakeElement(const Name& name, const xmlNameCodes& codes);
    xmlBasicAttr<Text>* MakeAttribute(const Name& name, const xmlNameCodes& codes, const Text& value);

    void AddOrphan(xmlBasicNode<Text>* node);
    void ReleaseOrphan(xmlBasicNode<Text>* node);
    void AddHolder();
    void DropHolder();
    // A node of this document, or its attribute map, lost its last holder outside the tree: frees what only
    // that kept alive.
    void LetGo(xmlBasicNode<Text>* node);
    xmlBasicNode<Text>* TopOf(xmlBasicNode<Text>* node);
    // Trees changed: who is in which must be found out anew.
    void ForgetTrees();

    void ForgetListed(const xmlBasicNode<Text>* changed) {
        if (listedLast_.parent == changed) listedLast_.parent = nullptr;
    }

    // Loops ask for the same children again and again. Only their lists hold them.
    struct {
        const xmlBasicNode<Text>* parent = nullptr;
        std::weak_ptr<void> children;
    } listedLast_;

    xmlBasicNameTable<Text> names_;
    // Holders of the document itself and its nodes and maps that somebody outside holds. Documents are shared
    // between threads, their trees are not.
    std::atomic<int> holders_ = 1;
    int orphanCount_ = 0;
    xmlBasicNode<Text>* firstOrphan_ = nullptr;
    // Letting go of many nodes asks again and again for the top of their tree and for the others that are
    // held in it. Until trees change, nodes bear the stamp of the tree they were found in: even for the
    // document's own, odd for the detached tree that was asked for last.
    uint64_t stamp_ = 2;
    xmlBasicNode<Text>* lastOrphan_ = nullptr;
    int heldInLastOrphan_ = -1; // -1 when they must be counted
};

extern template class xmlBasicDocumentFragment<std::string>;
extern template class xmlBasicDocument<std::string>;
extern template class xmlBasicDocumentFragment<std::u16string>;
extern template class xmlBasicDocument<std::u16string>;
