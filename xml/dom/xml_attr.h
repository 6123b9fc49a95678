#pragma once

#include "xml/dom/xml_node.h"

// Its value is the text of its children: one text node, which is made when somebody asks for it.
template <class Text>
class xmlBasicAttr : public xmlBasicParentNode<Text> {
public:
    xmlBasicAttr() : xmlBasicParentNode<Text>(xmlNodeKinds::ATTRIBUTE_NODE) {}

    xmlBasicElement<Text>* ownerElement() const;
    Text GetValue() const;
    void SetValue(const Text& value);

    Text GetNodeValue() const override { return GetValue(); }
    void SetNodeValue(const Text& value) override { SetValue(value); }
    Text GetText() const override { return GetValue(); }
    std::unique_ptr<xmlBasicNode<Text>> CloneInto(xmlBasicDocument<Text>& document) const override;
    Text GetXML(int level = 0) const override;
    void AppendStartMarkup(Text& out, int level) const override;

    static constexpr bool specified = false;

    // False while the text node would still have to be made.
    bool HasTextNodes() const { return hasTextNodes_; }

private:
    friend xmlBasicNode<Text>;
    friend xmlBasicDocument<Text>;

    void MakeTextNode() const;

    xmlBasicValue<Text> value_; // until there are text nodes
    bool hasTextNodes_ = false;
};

extern template class xmlBasicAttr<std::string>;
extern template class xmlBasicAttr<std::u16string>;
