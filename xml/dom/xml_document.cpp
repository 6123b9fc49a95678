#include "xml/dom/xml_document.h"

#include "xml/dom/xml_dom_exception.h"
#include "xml/dom/xml_ref.h"
#include "xml/dom/xml_registry.h"
#include "xml/dom/xml_tree_walker.h"
#include "xml/text/xml_width.h"

#include <type_traits>

template <class Text>
xmlBasicDocument<Text>::xmlBasicDocument()
    : xmlBasicNode<Text>(xmlNodeKinds::DOCUMENT_NODE),
      indexAttributeName(xmlMake<Text>("ID")),
      xmlVersion(xmlMake<Text>("1.0")) {
    this->ownerDocument_ = this;
}

template <class Text>
xmlBasicDocument<Text>::~xmlBasicDocument() {
    this->DeleteChildren();
    while (xmlBasicNode<Text>* orphan = firstOrphan_) {
        firstOrphan_ = orphan->nextSibling_;
        delete orphan;
    }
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
void xmlBasicDocument<Text>::AddOrphan(xmlBasicNode<Text>* node) {
    node->nextSibling_ = firstOrphan_;
    if (firstOrphan_) firstOrphan_->previousSibling_ = node;
    firstOrphan_ = node;
    ++orphanCount_;
    ForgetTrees();
}

template <class Text>
void xmlBasicDocument<Text>::ReleaseOrphan(xmlBasicNode<Text>* node) {
    xmlBasicNode<Text>* previous = node->previousSibling_;
    xmlBasicNode<Text>* next = node->nextSibling_;
    (previous ? previous->nextSibling_ : firstOrphan_) = next;
    if (next) next->previousSibling_ = previous;
    node->previousSibling_ = node->nextSibling_ = nullptr;
    --orphanCount_;
    ForgetTrees();
}

template <class Text>
void xmlBasicDocument<Text>::ForgetTrees() {
    stamp_ += 2;
    lastOrphan_ = nullptr;
}

template <class Text>
xmlBasicNode<Text>* xmlBasicDocument<Text>::TopOf(xmlBasicNode<Text>* node) {
    xmlBasicNode<Text>* last = node;
    while (last->container_ && last->treeStamp_ < stamp_) last = last->container_;
    xmlBasicNode<Text>* top = last;
    if (last->treeStamp_ == stamp_)
        top = this;
    else if (last->treeStamp_ > stamp_)
        top = lastOrphan_;
    if (top != this && top != lastOrphan_) {
        ForgetTrees();
        lastOrphan_ = top;
        heldInLastOrphan_ = -1;
    }
    const uint64_t stamp = top == this ? stamp_ : stamp_ + 1;
    for (; node != last; node = node->container_) node->treeStamp_ = stamp;
    last->treeStamp_ = stamp;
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
            delete top;
        }
    }
    DropHolder();
}

// Nodes

template <class Text>
template <class Node>
Node* xmlBasicDocument<Text>::Own(std::unique_ptr<Node> node) {
    node->ownerDocument_ = this;
    AddOrphan(node.get());
    AddHolder();
    return node.release();
}

template <class Text>
xmlBasicElement<Text>* xmlBasicDocument<Text>::MakeElement(const Name& name, const xmlNameCodes& codes) {
    std::unique_ptr<xmlBasicElement<Text>> element;
    if constexpr (std::is_same_v<Text, std::string>) {
        if (codes.factory) element.reset(codes.factory());
    }
    if (!element) element = std::make_unique<xmlBasicElement<Text>>();
    element->name_ = &name;
    element->namespaceCode_ = codes.namespaceCode;
    element->nameCode_ = codes.nameCode;
    return Own(std::move(element));
}

template <class Text>
xmlBasicAttr<Text>* xmlBasicDocument<Text>::MakeAttribute(const Name& name, const xmlNameCodes& codes,
                                                          const Text& value) {
    auto attribute = xmlAdopt(Own(std::make_unique<xmlBasicAttr<Text>>()));
    attribute->name_ = &name;
    attribute->namespaceCode_ = codes.namespaceCode;
    attribute->nameCode_ = codes.nameCode;
    attribute->TakeNew(CreateTextNode(value));
    return attribute.Detach();
}

template <class Text>
xmlBasicElement<Text>* xmlBasicDocument<Text>::CreateElement(const Text& tagName) {
    return MakeElement(names_.Get(tagName), FindElementCodes(tagName));
}

template <class Text>
xmlBasicElement<Text>* xmlBasicDocument<Text>::CreateElementNS(const Text& namespaceURI,
                                                               const Text& qualifiedName) {
    const Name& name = names_.Get(namespaceURI, qualifiedName);
    return MakeElement(name, FindElementCodes(namespaceURI, name.localName));
}

template <class Text>
xmlBasicAttr<Text>* xmlBasicDocument<Text>::CreateAttribute(const Text& name) {
    return MakeAttribute(names_.Get(name), FindAttributeCodes(name), Text());
}

template <class Text>
xmlBasicAttr<Text>* xmlBasicDocument<Text>::CreateAttributeNS(const Text& namespaceURI,
                                                              const Text& qualifiedName) {
    const Name& name = names_.Get(namespaceURI, qualifiedName);
    return MakeAttribute(name, FindAttributeCodes(namespaceURI, name.localName), Text());
}

template <class Text>
template <class Node>
Node* xmlBasicDocument<Text>::MakeData(const Text& data) {
    auto node = std::make_unique<Node>();
    node->nodeValue_ = data;
    return Own(std::move(node));
}

template <class Text>
xmlBasicText<Text>* xmlBasicDocument<Text>::CreateTextNode(const Text& data) {
    return MakeData<xmlBasicText<Text>>(data);
}

template <class Text>
xmlBasicComment<Text>* xmlBasicDocument<Text>::CreateComment(const Text& data) {
    return MakeData<xmlBasicComment<Text>>(data);
}

template <class Text>
xmlBasicCDATASection<Text>* xmlBasicDocument<Text>::CreateCDATASection(const Text& data) {
    return MakeData<xmlBasicCDATASection<Text>>(data);
}

template <class Text>
xmlBasicProcessingInstruction<Text>* xmlBasicDocument<Text>::CreateProcessingInstruction(const Text& target,
                                                                                         const Text& data) {
    const Name& name = names_.Get(target);
    auto* node = MakeData<xmlBasicProcessingInstruction<Text>>(data);
    node->name_ = &name;
    return node;
}

template <class Text>
xmlBasicDocumentFragment<Text>* xmlBasicDocument<Text>::CreateDocumentFragment() {
    return MakeData<xmlBasicDocumentFragment<Text>>(Text());
}

template <class Text>
xmlBasicNode<Text>* xmlBasicDocumentFragment<Text>::CloneInto(xmlBasicDocument<Text>& document) const {
    return document.CreateDocumentFragment();
}

template <class Text>
xmlBasicNode<Text>* xmlBasicDocument<Text>::ImportNode(const xmlBasicNode<Text>* node, bool deep) {
    using Error = xmlBasicDOMException<Text>;
    if (!node) throw Error(Error::NOT_FOUND_ERR);
    const int16_t kind = node->nodeType();
    if (kind == xmlNodeKinds::DOCUMENT_NODE || kind == xmlNodeKinds::DOCUMENT_TYPE_NODE)
        throw Error(Error::NOT_SUPPORTED_ERR);
    auto copy = xmlAdopt(node->CloneInto(*this));
    if (copy && deep && kind != xmlNodeKinds::ATTRIBUTE_NODE) copy->CopyChildren(*node, *this);
    return copy.Detach();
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
    xmlBasicTreeWalker<Text> walker(this);
    while (xmlBasicNode<Text>* node = walker.NextNode()) {
        if (!node->IsElement()) continue;
        auto* element = static_cast<xmlBasicElement<Text>*>(node);
        if (element->GetAttribute(indexAttributeName) == id) return element;
    }
    return nullptr;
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
