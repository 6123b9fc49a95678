#pragma once

#include "xml/dom/xml_node.h"

// Its value is the text of its children: one text node, empty at first.
template <class Text>
class xmlBasicAttr : public xmlBasicNode<Text> {
public:
    xmlBasicAttr() : xmlBasicNode<Text>(xmlNodeKinds::ATTRIBUTE_NODE) {}

    xmlBasicElement<Text>* ownerElement() const;
    Text GetValue() const;
    void SetValue(const Text& value);

    Text GetNodeValue() const override { return GetValue(); }
    void SetNodeValue(const Text& value) override { SetValue(value); }
    xmlBasicNode<Text>* CloneInto(xmlBasicDocument<Text>& document) const override;
    Text GetXML(int level = 0) const override;
    void AppendStartMarkup(Text& out, int level) const override;

    bool specified = false;
};

extern template class xmlBasicAttr<std::string>;
extern template class xmlBasicAttr<std::u16string>;
