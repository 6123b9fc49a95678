#pragma once

#include "xml/dom/xml_character_data.h"
#include "xml/dom/xml_element.h"
#include "xml/dom/xml_kept_queries.h"
#include "xml/dom/xml_memory.h"
#include "xml/dom/xml_named_node_map.h"
#include "xml/dom/xml_registry.h"

#include <atomic>
#include <unordered_map>

template <class Text>
class xmlBasicDocumentFragment : public xmlBasicParentNode<Text> {
public:
    xmlBasicDocumentFragment() : xmlBasicParentNode<Text>(xmlNodeKinds::DOCUMENT_FRAGMENT_NODE) {}
    std::unique_ptr<xmlBasicNode<Text>> CloneInto(xmlBasicDocument<Text>& document) const override;
};

// The root of a tree and the only source of its nodes.
template <class Text>
class xmlBasicDocument : public xmlBasicParentNode<Text> {
public:
    using Node = xmlBasicNode<Text>;
    using Element = xmlBasicElement<Text>;
    using Attribute = xmlBasicAttr<Text>;
    using Name = xmlBasicName<Text>;
    using View = typename Node::View;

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

    // For those who build trees: what these make belongs nowhere yet, and a container takes it.
    template <class Made>
    std::unique_ptr<Made> Make() {
        std::unique_ptr<Made> node;
        if (isLoading_)
            node.reset(new (memory_.template Take<Made>()) Made);
        else
            node = std::make_unique<Made>();
        Own(*node, isLoading_);
        return node;
    }
    template <class Made>
    std::unique_ptr<Made> MakeData(View data) {
        auto node = Make<Made>();
        Keep(node->value_, data);
        return node;
    }
    std::unique_ptr<Node> MakeInstruction(const Text& target, View data);
    std::unique_ptr<Element> MakeElement(const Name& name, const xmlNameCodes& codes);
    std::unique_ptr<Element> MakeElement(const Text& tagName);
    std::unique_ptr<Element> MakeElement(const Text& namespaceURI, const Text& qualifiedName);
    std::unique_ptr<Attribute> MakeAttribute(const Name& name, const xmlNameCodes& codes);
    std::unique_ptr<Attribute> MakeAttribute(const Text& name);
    std::unique_ptr<Attribute> MakeAttribute(const Text& namespaceURI, const Text& qualifiedName);
    // Puts a text of one of the nodes where it lies best.
    void Keep(xmlBasicValue<Text>& value, View text);

    // Detached trees of this document. One is freed as soon as nobody holds a node in it.
    int orphanCount() const { return orphanCount_; }

private:
    friend xmlBasicNode<Text>;
    friend xmlBasicDataNode<Text>;
    friend xmlBasicElement<Text>;
    friend xmlBasicAttr<Text>;
    friend xmlBasicNamedNodeMap<Text>;
    friend xmlBasicAttributeMap<Text>;
    friend xmlBasicParser<Text>;

    // A detached node, for a caller who gets a reference.
    template <class Made>
    Made* HandOut(std::unique_ptr<Made> node) {
        if (!node) return nullptr;
        AddOrphan(node.get());
        AddHolder();
        return node.release();
    }
    void Own(Node& made, bool isInMemory) {
        made.ownerDocument_ = this;
        made.isInDocumentMemory_ = isInMemory;
        isAllInMemory_ = isAllInMemory_ && isInMemory;
    }
    void AddOrphan(Node* node);
    void ReleaseOrphan(Node* node);
    void AddHolder();
    void DropHolder();
    // A node of this document, or its attribute map, lost its last holder outside the tree: frees what only
    // that kept alive.
    void LetGo(Node* node);
    Node* TopOf(Node* node);
    // Trees changed: who is in which must be found out anew.
    void ForgetTrees();

    // What few nodes have.
    struct RareParts {
        std::unique_ptr<xmlBasicAttributeMap<Text>> attributes;
        Text value; // of a node whose kind has none
    };
    RareParts& RarePartsOf(Node& node);
    bool HasHeldMap(const Node& node) const;
    void ForgetListedAttributes(const Element& element);

    xmlBasicKeptQueries<Text> queries_;
    xmlBasicNameTable<Text> names_;
    std::unordered_map<const Node*, RareParts> rareParts_;
    // Nodes and texts that are loaded lie here, close together, and go with the document. What comes later is
    // allocated by itself, or a script that makes and drops nodes would fill the memory.
    xmlMemory memory_;
    bool isLoading_ = false;
    bool isAllInMemory_ = true; // then nothing has to be freed node by node
    // Holders of the document itself and its nodes and maps that somebody outside holds. Documents are shared
    // between threads, their trees are not.
    std::atomic<int> holders_ = 1;
    int orphanCount_ = 0;
    xmlBasicNodeChain<Text> orphans_;
    // Letting go of many nodes asks again and again for the top of their tree and for the others that are
    // held in it. Until trees change, elements bear the stamp of the tree they were found in: even for the
    // document's own, odd for the detached tree that was asked for last.
    uint64_t stamp_ = 2;
    Node* lastOrphan_ = nullptr;
    int heldInLastOrphan_ = -1; // -1 when they must be counted
};

extern template class xmlBasicDocumentFragment<std::string>;
extern template class xmlBasicDocument<std::string>;
extern template class xmlBasicDocumentFragment<std::u16string>;
extern template class xmlBasicDocument<std::u16string>;
