#include "xml/dom/xml_document.h"

#include "xml/dom/xml_dom_exception.h"
#include "xml/dom/xml_ref.h"
#include "xml/dom/xml_registry.h"
#include "xml/dom/xml_tree_walker.h"
#include "xml/text/xml_width.h"

#include <type_traits>

template <class Text>
xmlBasicDocument<Text>::xmlBasicDocument()
    : xmlBasicParentNode<Text>(xmlNodeKinds::DOCUMENT_NODE),
      indexAttributeName(xmlMake<Text>("ID")),
      xmlVersion(xmlMake<Text>("1.0")) {
    this->ownerDocument_ = this;
}

template <class Text>
xmlBasicDocument<Text>::~xmlBasicDocument() {
    if (isAllInMemory_) {
        this->children_ = orphans_ = {};
        return;
    }
    this->DeleteChildren();
    orphans_.DeleteAll();
    this->hasRareParts_ = false;
}

// Holders

template <class Text>
void xmlBasicDocument<Text>::AddRef() {
    ++holders_;
}

template <class Text>
void xmlBasicDocument<Text>::Release() {
    DropHolder();
}

template <class Text>
void xmlBasicDocument<Text>::AddHolder() {
    ++holders_;
    heldInLastOrphan_ = -1;
}

template <class Text>
void xmlBasicDocument<Text>::DropHolder() {
    if (--holders_ == 0) delete this;
}

template <class Text>
void xmlBasicDocument<Text>::AddOrphan(Node* node) {
    orphans_.Append(node);
    ++orphanCount_;
    ForgetTrees();
}

template <class Text>
void xmlBasicDocument<Text>::ReleaseOrphan(Node* node) {
    orphans_.Remove(node);
    --orphanCount_;
    ForgetTrees();
}

template <class Text>
void xmlBasicDocument<Text>::ForgetTrees() {
    stamp_ += 2;
    lastOrphan_ = nullptr;
}

template <class Text>
xmlBasicNode<Text>* xmlBasicDocument<Text>::TopOf(Node* node) {
    const auto stampOf = [](Node* any) {
        return any->IsElement() ? &static_cast<Element*>(any)->treeStamp_ : nullptr;
    };
    const auto isFound = [&](Node* any) {
        const uint64_t* stamp = stampOf(any);
        return stamp && *stamp >= stamp_;
    };
    Node* last = node;
    while (last->container_ && !isFound(last)) last = last->container_;
    Node* top = last;
    if (isFound(last)) top = *stampOf(last) == stamp_ ? this : lastOrphan_;
    if (top != this && top != lastOrphan_) {
        ForgetTrees();
        lastOrphan_ = top;
        heldInLastOrphan_ = -1;
    }
    const uint64_t found = top == this ? stamp_ : stamp_ + 1;
    for (; node; node = node == last ? nullptr : node->container_)
        if (uint64_t* stamp = stampOf(node)) *stamp = found;
    return top;
}

template <class Text>
void xmlBasicDocument<Text>::LetGo(xmlBasicNode<Text>* node) {
    xmlBasicNode<Text>* top = orphanCount_ > 0 ? TopOf(node) : this;
    if (top != this) {
        if (heldInLastOrphan_ > 0) --heldInLastOrphan_;
        if (!top->IsHeld() && heldInLastOrphan_ < 0) heldInLastOrphan_ = top->CountHeld();
        if (heldInLastOrphan_ == 0) {
            ReleaseOrphan(top);
            queries_.OnFreed(*top);
            delete top;
        }
    }
    DropHolder();
}

// Nodes

template <class Text>
void xmlBasicDocument<Text>::Keep(xmlBasicValue<Text>& value, View text) {
    if (text.empty()) {
        value.Lend({});
    } else if (isLoading_) {
        auto* copy = memory_.Take<typename Text::value_type>(text.size());
        text.copy(copy, text.size());
        value.Lend({copy, text.size()});
    } else {
        value.Change() = text;
        isAllInMemory_ = false;
    }
}

template <class Text>
std::unique_ptr<xmlBasicNode<Text>> xmlBasicDocument<Text>::MakeInstruction(const Text& target, View data) {
    const Name& name = names_.Get(target);
    auto node = MakeData<xmlBasicProcessingInstruction<Text>>(data);
    node->name_ = &name;
    return node;
}

template <class Text>
std::unique_ptr<xmlBasicElement<Text>> xmlBasicDocument<Text>::MakeElement(const Name& name,
                                                                           const xmlNameCodes& codes) {
    std::unique_ptr<Element> element;
    if constexpr (std::is_same_v<Text, std::string>) {
        if (codes.factory) {
            element.reset(codes.factory());
            Own(*element, false);
        }
    }
    if (!element) element = Make<Element>();
    element->name_ = &name;
    element->namespaceCode_ = codes.namespaceCode;
    element->nameCode_ = codes.nameCode;
    return element;
}

template <class Text>
std::unique_ptr<xmlBasicElement<Text>> xmlBasicDocument<Text>::MakeElement(const Text& tagName) {
    return MakeElement(names_.Get(tagName), FindElementCodes(tagName));
}

template <class Text>
std::unique_ptr<xmlBasicElement<Text>> xmlBasicDocument<Text>::MakeElement(const Text& namespaceURI,
                                                                           const Text& qualifiedName) {
    const Name& name = names_.Get(namespaceURI, qualifiedName);
    return MakeElement(name, FindElementCodes(namespaceURI, name.localName));
}

template <class Text>
std::unique_ptr<xmlBasicAttr<Text>> xmlBasicDocument<Text>::MakeAttribute(const Name& name,
                                                                          const xmlNameCodes& codes) {
    auto attribute = Make<Attribute>();
    attribute->name_ = &name;
    attribute->namespaceCode_ = codes.namespaceCode;
    attribute->nameCode_ = codes.nameCode;
    return attribute;
}

template <class Text>
std::unique_ptr<xmlBasicAttr<Text>> xmlBasicDocument<Text>::MakeAttribute(const Text& name) {
    return MakeAttribute(names_.Get(name), FindAttributeCodes(name));
}

template <class Text>
std::unique_ptr<xmlBasicAttr<Text>> xmlBasicDocument<Text>::MakeAttribute(const Text& namespaceURI,
                                                                          const Text& qualifiedName) {
    const Name& name = names_.Get(namespaceURI, qualifiedName);
    return MakeAttribute(name, FindAttributeCodes(namespaceURI, name.localName));
}

template <class Text>
xmlBasicElement<Text>* xmlBasicDocument<Text>::CreateElement(const Text& tagName) {
    return HandOut(MakeElement(tagName));
}

template <class Text>
xmlBasicElement<Text>* xmlBasicDocument<Text>::CreateElementNS(const Text& namespaceURI,
                                                               const Text& qualifiedName) {
    return HandOut(MakeElement(namespaceURI, qualifiedName));
}

template <class Text>
xmlBasicAttr<Text>* xmlBasicDocument<Text>::CreateAttribute(const Text& name) {
    return HandOut(MakeAttribute(name));
}

template <class Text>
xmlBasicAttr<Text>* xmlBasicDocument<Text>::CreateAttributeNS(const Text& namespaceURI,
                                                              const Text& qualifiedName) {
    return HandOut(MakeAttribute(namespaceURI, qualifiedName));
}

template <class Text>
xmlBasicText<Text>* xmlBasicDocument<Text>::CreateTextNode(const Text& data) {
    return HandOut(MakeData<xmlBasicText<Text>>(data));
}

template <class Text>
xmlBasicComment<Text>* xmlBasicDocument<Text>::CreateComment(const Text& data) {
    return HandOut(MakeData<xmlBasicComment<Text>>(data));
}

template <class Text>
xmlBasicCDATASection<Text>* xmlBasicDocument<Text>::CreateCDATASection(const Text& data) {
    return HandOut(MakeData<xmlBasicCDATASection<Text>>(data));
}

template <class Text>
xmlBasicProcessingInstruction<Text>* xmlBasicDocument<Text>::CreateProcessingInstruction(const Text& target,
                                                                                         const Text& data) {
    return static_cast<xmlBasicProcessingInstruction<Text>*>(HandOut(MakeInstruction(target, data)));
}

template <class Text>
xmlBasicDocumentFragment<Text>* xmlBasicDocument<Text>::CreateDocumentFragment() {
    return HandOut(Make<xmlBasicDocumentFragment<Text>>());
}

template <class Text>
std::unique_ptr<xmlBasicNode<Text>>
xmlBasicDocumentFragment<Text>::CloneInto(xmlBasicDocument<Text>& document) const {
    return document.template Make<xmlBasicDocumentFragment>();
}

template <class Text>
typename xmlBasicDocument<Text>::RareParts& xmlBasicDocument<Text>::RarePartsOf(Node& node) {
    node.hasRareParts_ = true;
    isAllInMemory_ = false;
    return rareParts_[&node];
}

template <class Text>
bool xmlBasicDocument<Text>::HasHeldMap(const Node& node) const {
    if (!node.hasRareParts_) return false;
    const auto& map = rareParts_.at(&node).attributes;
    return map && map->IsHeld();
}

template <class Text>
void xmlBasicDocument<Text>::ForgetListedAttributes(const Element& element) {
    if (!element.hasRareParts_) return;
    const auto& map = rareParts_.at(&element).attributes;
    if (map) map->items_.clear();
}

template <class Text>
xmlBasicNode<Text>* xmlBasicDocument<Text>::ImportNode(const xmlBasicNode<Text>* node, bool deep) {
    using Error = xmlBasicDOMException<Text>;
    if (!node) throw Error(Error::NOT_FOUND_ERR);
    const int16_t kind = node->nodeType();
    if (kind == xmlNodeKinds::DOCUMENT_NODE || kind == xmlNodeKinds::DOCUMENT_TYPE_NODE)
        throw Error(Error::NOT_SUPPORTED_ERR);
    std::unique_ptr<Node> copy = node->CloneInto(*this);
    if (copy && deep && kind != xmlNodeKinds::ATTRIBUTE_NODE) copy->CopyChildren(*node, *this);
    return HandOut(std::move(copy));
}

// Queries

template <class Text>
xmlBasicElement<Text>* xmlBasicDocument<Text>::GetDocumentElement() const {
    xmlBasicNode<Text>* child = this->firstChild();
    while (child && !child->IsElement()) child = child->nextSibling();
    return static_cast<xmlBasicElement<Text>*>(child);
}

template <class Text>
xmlBasicNodeList<Text> xmlBasicDocument<Text>::GetElementsByTagName(const Text& name) {
    return this->ElementsNamed(name);
}

template <class Text>
xmlBasicNodeList<Text> xmlBasicDocument<Text>::GetElementsByTagNameNS(const Text& namespaceURI,
                                                                      const Text& localName) {
    return this->ElementsNamedNS(namespaceURI, localName);
}

template <class Text>
xmlBasicElement<Text>* xmlBasicDocument<Text>::GetElementById(const Text& id) {
    return queries_.ElementWith(indexAttributeName, id, *this);
}

template <class Text>
Text xmlBasicDocument<Text>::GetContentXML() const {
    Text content;
    for (const xmlBasicNode<Text>* child = this->firstChild(); child; child = child->nextSibling())
        content += child->GetXML();
    return content;
}

template <class Text>
void xmlBasicDocument<Text>::AppendStartMarkup(Text& out, int) const {
    xmlAppend(out, "<?xml version=\"1.0\" encoding=\"");
    out += xmlWidth<Text>::NativeEncoding();
    xmlAppend(out, "\"?>\r\n");
}

template class xmlBasicDocumentFragment<std::string>;
template class xmlBasicDocument<std::string>;
template class xmlBasicDocumentFragment<std::u16string>;
template class xmlBasicDocument<std::u16string>;
