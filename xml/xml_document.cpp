#include "xml/xml_document.h"

#include "xml/xml_dom_exception.h"
#include "xml/xml_names.h"
#include "xml/xml_ref.h"
#include "xml/xml_registry.h"
#include "xml/xml_tree_walker.h"
#include "xml/xml_width.h"

#include <type_traits>

template <class Text>
xmlBasicDocument<Text>::xmlBasicDocument()
    : xmlBasicNode<Text>(xmlNodeKinds::DOCUMENT_NODE),
      indexAttributeName(xmlMake<Text>("ID")),
      xmlVersion(xmlMake<Text>("1.0")) {
    this->ownerDocument_ = this;
    this->nodeName_ = xmlMake<Text>("#document");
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
    ForgetCount();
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
    ForgetCount();
}

template <class Text>
void xmlBasicDocument<Text>::ReleaseOrphan(xmlBasicNode<Text>* node) {
    xmlBasicNode<Text>* previous = node->previousSibling_;
    xmlBasicNode<Text>* next = node->nextSibling_;
    (previous ? previous->nextSibling_ : firstOrphan_) = next;
    if (next) next->previousSibling_ = previous;
    node->previousSibling_ = node->nextSibling_ = nullptr;
    --orphanCount_;
    ForgetCount();
}

template <class Text>
void xmlBasicDocument<Text>::LetGo(xmlBasicNode<Text>* node) {
    if (orphanCount_ > 0) {
        xmlBasicNode<Text>* top = node->Top();
        if (top != this && !IsOrphanHeld(top)) {
            ReleaseOrphan(top);
            delete top;
        }
    }
    DropHolder();
}

template <class Text>
bool xmlBasicDocument<Text>::IsOrphanHeld(xmlBasicNode<Text>* top) {
    if (countedTree_ == top) return --countedHeld_ > 0;
    if (top->IsHeld()) return true;
    countedTree_ = top;
    countedHeld_ = top->CountHeld();
    return countedHeld_ > 0;
}

// Nodes

template <class Text>
template <class Node>
Node* xmlBasicDocument<Text>::Own(std::unique_ptr<Node> node, const Text& name) {
    node->ownerDocument_ = this;
    node->nodeName_ = name;
    AddOrphan(node.get());
    AddHolder();
    return node.release();
}

template <class Text>
xmlBasicElement<Text>* xmlBasicDocument<Text>::OwnElement(const xmlNameCodes& codes, const Text& name) {
    std::unique_ptr<xmlBasicElement<Text>> element;
    if constexpr (std::is_same_v<Text, std::string>) {
        if (codes.factory) element.reset(codes.factory());
    }
    if (!element) element = std::make_unique<xmlBasicElement<Text>>();
    element->namespaceCode_ = codes.namespaceCode;
    element->nameCode_ = codes.nameCode;
    return Own(std::move(element), name);
}

template <class Text>
xmlBasicAttr<Text>* xmlBasicDocument<Text>::OwnAttribute(const xmlNameCodes& codes, const Text& name) {
    auto attribute = xmlAdopt(Own(std::make_unique<xmlBasicAttr<Text>>(), name));
    attribute->namespaceCode_ = codes.namespaceCode;
    attribute->nameCode_ = codes.nameCode;
    attribute->TakeNew(CreateTextNode(Text()));
    return attribute.Detach();
}

template <class Text>
typename xmlBasicDocument<Text>::QualifiedName
xmlBasicDocument<Text>::CheckedParts(const Text& namespaceURI, const Text& qualifiedName) const {
    using Error = xmlBasicDOMException<Text>;
    QualifiedName parts;
    parts.namespaceURI = namespaceURI;
    if (!IsValidXmlName(qualifiedName)) throw Error(Error::INVALID_CHARACTER_ERR);
    if (!SplitQualifiedName(namespaceURI, qualifiedName, parts.prefix, parts.localName))
        throw Error(Error::NAMESPACE_ERR);
    return parts;
}

template <class Text>
void xmlBasicDocument<Text>::CheckName(const Text& name) const {
    if (!IsValidXmlName(name)) throw xmlBasicDOMException<Text>(xmlDOMErrors::INVALID_CHARACTER_ERR);
}

template <class Text>
xmlBasicElement<Text>* xmlBasicDocument<Text>::CreateElement(const Text& tagName) {
    CheckName(tagName);
    return OwnElement(FindElementCodes(tagName), tagName);
}

template <class Text>
xmlBasicElement<Text>* xmlBasicDocument<Text>::CreateElementNS(const Text& namespaceURI,
                                                               const Text& qualifiedName) {
    auto parts = std::make_unique<QualifiedName>(CheckedParts(namespaceURI, qualifiedName));
    xmlBasicElement<Text>* element =
        OwnElement(FindElementCodes(namespaceURI, parts->localName), qualifiedName);
    element->qualified_ = std::move(parts);
    return element;
}

template <class Text>
xmlBasicAttr<Text>* xmlBasicDocument<Text>::CreateAttribute(const Text& name) {
    CheckName(name);
    return OwnAttribute(FindAttributeCodes(name), name);
}

template <class Text>
xmlBasicAttr<Text>* xmlBasicDocument<Text>::CreateAttributeNS(const Text& namespaceURI,
                                                              const Text& qualifiedName) {
    auto parts = std::make_unique<QualifiedName>(CheckedParts(namespaceURI, qualifiedName));
    xmlBasicAttr<Text>* attribute =
        OwnAttribute(FindAttributeCodes(namespaceURI, parts->localName), qualifiedName);
    attribute->qualified_ = std::move(parts);
    return attribute;
}

template <class Text>
template <class Node>
Node* xmlBasicDocument<Text>::OwnData(std::string_view name, const Text& data) {
    auto node = std::make_unique<Node>();
    node->nodeValue_ = data;
    return Own(std::move(node), xmlMake<Text>(name));
}

template <class Text>
xmlBasicText<Text>* xmlBasicDocument<Text>::CreateTextNode(const Text& data) {
    return OwnData<xmlBasicText<Text>>("#text", data);
}

template <class Text>
xmlBasicComment<Text>* xmlBasicDocument<Text>::CreateComment(const Text& data) {
    return OwnData<xmlBasicComment<Text>>("#comment", data);
}

template <class Text>
xmlBasicCDATASection<Text>* xmlBasicDocument<Text>::CreateCDATASection(const Text& data) {
    return OwnData<xmlBasicCDATASection<Text>>("#cdata-section", data);
}

template <class Text>
xmlBasicProcessingInstruction<Text>* xmlBasicDocument<Text>::CreateProcessingInstruction(const Text& target,
                                                                                         const Text& data) {
    CheckName(target);
    auto node = std::make_unique<xmlBasicProcessingInstruction<Text>>();
    node->nodeValue_ = data;
    return Own(std::move(node), target);
}

template <class Text>
xmlBasicDocumentFragment<Text>* xmlBasicDocument<Text>::CreateDocumentFragment() {
    return OwnData<xmlBasicDocumentFragment<Text>>("#document-fragment", Text());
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
