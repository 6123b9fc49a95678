#include "xml/dom/xml_attr.h"

#include "xml/dom/xml_document.h"
#include "xml/text/xml_escape.h"

template <class Text>
xmlBasicElement<Text>* xmlBasicAttr<Text>::ownerElement() const {
    return static_cast<xmlBasicElement<Text>*>(this->GetParentNode());
}

template <class Text>
Text xmlBasicAttr<Text>::GetValue() const {
    Text value;
    for (const xmlBasicNode<Text>* child = this->firstChild(); child; child = child->nextSibling())
        if (child->nodeType() == xmlNodeKinds::TEXT_NODE) value += child->NodeValue();
    return value;
}

template <class Text>
void xmlBasicAttr<Text>::SetValue(const Text& value) {
    xmlBasicNode<Text>* text = this->firstChild();
    if (text && !text->nextSibling() && text->IsUnreferenced()) {
        // Nobody can tell this node from a new one.
        text->SetNodeValue(value);
        return;
    }
    while (this->firstChild()) this->RemoveChild(this->firstChild())->Release();
    this->TakeNew(this->ownerDocument()->CreateTextNode(value));
}

template <class Text>
xmlBasicNode<Text>* xmlBasicAttr<Text>::CloneInto(xmlBasicDocument<Text>& document) const {
    xmlBasicAttr* copy = this->NamespaceURI().empty()
                             ? document.CreateAttribute(this->NodeName())
                             : document.CreateAttributeNS(this->NamespaceURI(), this->NodeName());
    copy->SetValue(GetValue());
    return copy;
}

template <class Text>
Text xmlBasicAttr<Text>::GetXML(int level) const {
    return this->GetStartMarkup(level);
}

template <class Text>
void xmlBasicAttr<Text>::AppendStartMarkup(Text& out, int) const {
    out += this->NodeName();
    xmlAppend(out, "=\"");
    for (const xmlBasicNode<Text>* child = this->firstChild(); child; child = child->nextSibling())
        if (child->nodeType() == xmlNodeKinds::TEXT_NODE) xmlAppendAttributeValue(out, child->NodeValue());
    out += '"';
}

template class xmlBasicAttr<std::string>;
template class xmlBasicAttr<std::u16string>;
