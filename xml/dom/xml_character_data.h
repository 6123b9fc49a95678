// The nodes that hold text of their own, and processing instructions.
#pragma once

#include "xml/dom/xml_node.h"

// Offsets and counts are UTF-16 units in both widths; a count that is negative or too long takes the rest.
template <class Text>
class xmlBasicCharacterData : public xmlBasicDataNode<Text> {
public:
    int GetLength() const;
    Text SubstringData(int offset, int count) const;
    void InsertData(int offset, const Text& text) { ReplaceData(offset, 0, text); }
    void DeleteData(int offset, int count) { ReplaceData(offset, count, Text()); }
    void ReplaceData(int offset, int count, const Text& text);
    void AppendData(typename xmlBasicNode<Text>::View text) { this->ChangeValue().append(text); }

    Text GetText() const override { return this->GetNodeValue(); }

protected:
    using xmlBasicDataNode<Text>::xmlBasicDataNode;
};

template <class Text>
class xmlBasicText : public xmlBasicCharacterData<Text> {
public:
    xmlBasicText() : xmlBasicText(xmlNodeKinds::TEXT_NODE) {}

    // Keeps the first units and moves the rest into a new text node behind this one; the caller gets a
    // reference.
    xmlBasicText* SplitText(int offset);
    std::unique_ptr<xmlBasicNode<Text>> CloneInto(xmlBasicDocument<Text>& document) const override;
    void AppendStartMarkup(Text& out, int level) const override;

protected:
    explicit xmlBasicText(int16_t nodeType) : xmlBasicCharacterData<Text>(nodeType) {}
};

template <class Text>
class xmlBasicCDATASection : public xmlBasicText<Text> {
public:
    xmlBasicCDATASection() : xmlBasicText<Text>(xmlNodeKinds::CDATA_SECTION_NODE) {}
    std::unique_ptr<xmlBasicNode<Text>> CloneInto(xmlBasicDocument<Text>& document) const override;
    void AppendStartMarkup(Text& out, int level) const override;
};

template <class Text>
class xmlBasicComment : public xmlBasicCharacterData<Text> {
public:
    xmlBasicComment() : xmlBasicCharacterData<Text>(xmlNodeKinds::COMMENT_NODE) {}
    std::unique_ptr<xmlBasicNode<Text>> CloneInto(xmlBasicDocument<Text>& document) const override;
    void AppendStartMarkup(Text& out, int level) const override;
};

template <class Text>
class xmlBasicProcessingInstruction : public xmlBasicDataNode<Text> {
public:
    xmlBasicProcessingInstruction() : xmlBasicDataNode<Text>(xmlNodeKinds::PROCESSING_INSTRUCTION_NODE) {}
    Text GetTarget() const { return this->GetNodeName(); }
    Text GetData() const { return this->GetNodeValue(); }
    std::unique_ptr<xmlBasicNode<Text>> CloneInto(xmlBasicDocument<Text>& document) const override;
    void AppendStartMarkup(Text& out, int level) const override;
};

extern template class xmlBasicCharacterData<std::string>;
extern template class xmlBasicText<std::string>;
extern template class xmlBasicCDATASection<std::string>;
extern template class xmlBasicComment<std::string>;
extern template class xmlBasicProcessingInstruction<std::string>;
extern template class xmlBasicCharacterData<std::u16string>;
extern template class xmlBasicText<std::u16string>;
extern template class xmlBasicCDATASection<std::u16string>;
extern template class xmlBasicComment<std::u16string>;
extern template class xmlBasicProcessingInstruction<std::u16string>;
