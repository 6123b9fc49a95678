#include "xml/dom/xml_element.h"

#include "xml/dom/xml_document.h"
#include "xml/dom/xml_dom_exception.h"
#include "xml/dom/xml_names.h"
#include "xml/dom/xml_ref.h"
#include "xml/text/xml_width.h"

namespace {

template <class Text>
Text ValueOf(const xmlBasicAttr<Text>* attribute) {
    return attribute ? attribute->GetValue() : Text();
}

template <class Text>
xmlBasicAttr<Text>* AsAttribute(xmlBasicNode<Text>* node) {
    return static_cast<xmlBasicAttr<Text>*>(node);
}

} // namespace

template <class Text>
Text xmlBasicElement<Text>::GetAttribute(const Text& name) const {
    return ValueOf(this->GetAttributeNode(name));
}

template <class Text>
Text xmlBasicElement<Text>::GetAttributeNS(const Text& namespaceURI, const Text& localName) const {
    return ValueOf(GetAttributeNodeNS(namespaceURI, localName));
}

template <class Text>
Text xmlBasicElement<Text>::GetAttributeByCode(int namespaceCode, int nameCode) const {
    return ValueOf(GetAttributeNodeByCode(namespaceCode, nameCode));
}

template <class Text>
bool xmlBasicElement<Text>::HasAttributeNS(const Text& namespaceURI, const Text& localName) const {
    return GetAttributeNodeNS(namespaceURI, localName) != nullptr;
}

template <class Text>
xmlBasicAttr<Text>* xmlBasicElement<Text>::GetAttributeNodeNS(const Text& namespaceURI,
                                                              const Text& localName) const {
    for (xmlBasicNode<Text>* attribute : attributes_)
        if (attribute->IsNamed(namespaceURI, localName)) return AsAttribute(attribute);
    return nullptr;
}

template <class Text>
xmlBasicAttr<Text>* xmlBasicElement<Text>::GetAttributeNodeByCode(int namespaceCode, int nameCode) const {
    for (xmlBasicNode<Text>* attribute : attributes_)
        if (attribute->nameCode() == nameCode && attribute->namespaceCode() == namespaceCode)
            return AsAttribute(attribute);
    return nullptr;
}

template <class Text>
void xmlBasicElement<Text>::SetAttribute(const Text& name, const Text& value) {
    if (!IsValidXmlName(name)) throw xmlBasicDOMException<Text>(xmlDOMErrors::INVALID_CHARACTER_ERR);
    xmlBasicAttr<Text>* attribute = this->GetAttributeNode(name);
    if (!attribute) attribute = TakeAttribute(this->ownerDocument()->MakeAttribute(name));
    attribute->SetValue(value);
}

template <class Text>
void xmlBasicElement<Text>::SetAttributeNS(const Text& namespaceURI, const Text& qualifiedName,
                                           const Text& value) {
    using Error = xmlBasicDOMException<Text>;
    if (namespaceURI.empty()) return SetAttribute(qualifiedName, value);
    if (!IsValidXmlName(qualifiedName)) throw Error(Error::INVALID_CHARACTER_ERR);
    Text prefix, localName;
    if (!SplitQualifiedName(namespaceURI, qualifiedName, prefix, localName))
        throw Error(Error::NAMESPACE_ERR);
    xmlBasicAttr<Text>* attribute = GetAttributeNodeNS(namespaceURI, localName);
    // An attribute without a prefix would be in no namespace when the document is read again.
    if (prefix.empty() && (!attribute || attribute->Prefix().empty()))
        prefix = this->ownerDocument()->LookupPrefix(namespaceURI);
    if (!attribute)
        attribute = TakeAttribute(this->ownerDocument()->MakeAttribute(namespaceURI, qualifiedName));
    if (!prefix.empty() && prefix != attribute->Prefix()) attribute->SetPrefix(prefix);
    attribute->SetValue(value);
}

template <class Text>
void xmlBasicElement<Text>::RemoveAttribute(const Text& name) {
    this->GetAttributes()->RemoveNamedItem(name)->Release();
}

template <class Text>
void xmlBasicElement<Text>::RemoveAttributeNS(const Text& namespaceURI, const Text& localName) {
    this->GetAttributes()->RemoveNamedItemNS(namespaceURI, localName)->Release();
}

template <class Text>
xmlBasicAttr<Text>* xmlBasicElement<Text>::SetAttributeNode(xmlBasicAttr<Text>* attribute) {
    return AsAttribute(this->GetAttributes()->SetNamedItem(attribute));
}

template <class Text>
xmlBasicAttr<Text>* xmlBasicElement<Text>::SetAttributeNodeNS(xmlBasicAttr<Text>* attribute) {
    return AsAttribute(this->GetAttributes()->SetNamedItemNS(attribute));
}

template <class Text>
xmlBasicAttr<Text>* xmlBasicElement<Text>::RemoveAttributeNode(xmlBasicAttr<Text>* attribute) {
    return AsAttribute(this->GetAttributes()->RemoveItem(attribute));
}

template <class Text>
xmlBasicNodeList<Text> xmlBasicElement<Text>::GetElementsByTagName(const Text& name) {
    return this->ElementsNamed(name);
}

template <class Text>
xmlBasicNodeList<Text> xmlBasicElement<Text>::GetElementsByTagNameNS(const Text& namespaceURI,
                                                                     const Text& localName) {
    return this->ElementsNamedNS(namespaceURI, localName);
}

template <class Text>
void xmlBasicElement<Text>::LinkAttribute(xmlBasicNode<Text>* attribute) {
    attribute->container_ = this;
    attributes_.Append(attribute);
    this->ownerDocument()->queries_.OnAttributeLinked(*this, *attribute);
    this->ownerDocument()->ForgetListedAttributes(*this);
}

template <class Text>
void xmlBasicElement<Text>::UnlinkAttribute(xmlBasicNode<Text>* attribute) {
    attribute->container_ = nullptr;
    attributes_.Remove(attribute);
    this->ownerDocument()->queries_.OnAttributeUnlinked(*this, *attribute);
    this->ownerDocument()->ForgetListedAttributes(*this);
}

template <class Text>
xmlBasicAttr<Text>* xmlBasicElement<Text>::TakeAttribute(std::unique_ptr<xmlBasicNode<Text>> attribute) {
    LinkAttribute(attribute.get());
    return AsAttribute(attribute.release());
}

template <class Text>
std::unique_ptr<xmlBasicNode<Text>> xmlBasicElement<Text>::CloneInto(xmlBasicDocument<Text>& document) const {
    auto copy = this->NamespaceURI().empty() ? document.MakeElement(this->NodeName())
                                             : document.MakeElement(this->NamespaceURI(), this->NodeName());
    for (const xmlBasicNode<Text>* attribute : attributes_)
        copy->TakeAttribute(attribute->CloneInto(document));
    return copy;
}

template <class Text>
void xmlBasicElement<Text>::AppendStartMarkup(Text& out, int level) const {
    out += '<';
    out += this->NodeName();
    for (const xmlBasicNode<Text>* attribute : attributes_) {
        out += ' ';
        attribute->AppendStartMarkup(out, level);
    }
    xmlAppend(out, this->firstChild() ? ">" : "/>");
}

template <class Text>
void xmlBasicElement<Text>::AppendEndMarkup(Text& out, int) const {
    if (!this->firstChild()) return;
    xmlAppend(out, "</");
    out += this->NodeName();
    out += '>';
}

template class xmlBasicElement<std::string>;
template class xmlBasicElement<std::u16string>;
