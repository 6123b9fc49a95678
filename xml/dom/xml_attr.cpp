#include "xml/dom/xml_attr.h"

#include "xml/dom/xml_document.h"
#include "xml/text/xml_escape.h"

template <class Text>
xmlBasicElement<Text>* xmlBasicAttr<Text>::ownerElement() const {
    return static_cast<xmlBasicElement<Text>*>(this->GetParentNode());
}

template <class Text>
Text xmlBasicAttr<Text>::GetValue() const {
    if (!hasTextNodes_) return Text(value_.Get());
    Text value;
    for (const xmlBasicNode<Text>* child : this->Children()) value += child->NodeValue();
    return value;
}

template <class Text>
void xmlBasicAttr<Text>::SetValue(const Text& value) {
    xmlBasicDocument<Text>& document = *this->ownerDocument();
    document.queries_.OnAttribute(this->NodeName());
    if (hasTextNodes_) {
        xmlBasicNode<Text>* text = this->firstChild();
        if (text && !text->nextSibling() && text->IsUnreferenced()) {
            // Nobody can tell this node from a new one.
            text->SetNodeValue(value);
            return;
        }
        while (this->firstChild()) this->RemoveChild(this->firstChild())->Release();
        hasTextNodes_ = false;
    }
    document.Keep(value_, value);
}

template <class Text>
void xmlBasicAttr<Text>::MakeTextNode() const {
    if (hasTextNodes_) return;
    // It was there all the time, as far as anybody can see.
    auto& self = const_cast<xmlBasicAttr&>(*this);
    auto text = this->ownerDocument()->template Make<xmlBasicText<Text>>();
    self.hasTextNodes_ = true;
    text->value_ = std::move(self.value_);
    text->orderNumber = this->orderNumber + 1;
    self.Take(std::move(text));
}

template <class Text>
std::unique_ptr<xmlBasicNode<Text>> xmlBasicAttr<Text>::CloneInto(xmlBasicDocument<Text>& document) const {
    auto copy = this->NamespaceURI().empty() ? document.MakeAttribute(this->NodeName())
                                             : document.MakeAttribute(this->NamespaceURI(), this->NodeName());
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
    if (hasTextNodes_)
        xmlAppendAttributeValue(out, xmlView<Text>(GetValue()));
    else
        xmlAppendAttributeValue(out, value_.Get());
    out += '"';
}

template class xmlBasicAttr<std::string>;
template class xmlBasicAttr<std::u16string>;
