#include "xml/dom/xml_character_data.h"

#include "xml/dom/xml_document.h"
#include "xml/dom/xml_dom_exception.h"
#include "xml/text/xml_escape.h"

namespace {

template <class Text>
size_t CheckedOffset(int offset, std::u16string_view data) {
    // A negative offset is a very large one.
    const size_t at = static_cast<unsigned>(offset);
    if (at > data.size()) throw xmlBasicDOMException<Text>(xmlDOMErrors::INDEX_SIZE_ERR);
    return at;
}

} // namespace

template <class Text>
int xmlBasicCharacterData<Text>::GetLength() const {
    return static_cast<int>(xmlWidth<Text>::ToWide(this->NodeValue()).size());
}

template <class Text>
Text xmlBasicCharacterData<Text>::SubstringData(int offset, int count) const {
    const auto& data = xmlWidth<Text>::ToWide(this->NodeValue());
    const size_t at = CheckedOffset<Text>(offset, data);
    return xmlWidth<Text>::FromWide(std::u16string_view(data).substr(at, static_cast<size_t>(count)));
}

template <class Text>
void xmlBasicCharacterData<Text>::ReplaceData(int offset, int count, const Text& text) {
    std::u16string data(xmlWidth<Text>::ToWide(this->NodeValue()));
    const size_t at = CheckedOffset<Text>(offset, data);
    data.replace(at, static_cast<size_t>(count), xmlWidth<Text>::ToWide(text));
    this->ChangeValue() = xmlWidth<Text>::FromWide(data);
}

template <class Text>
xmlBasicText<Text>* xmlBasicText<Text>::SplitText(int offset) {
    const std::u16string data(xmlWidth<Text>::ToWide(this->NodeValue()));
    const std::u16string_view view = data;
    const size_t at = CheckedOffset<Text>(offset, view);
    xmlBasicText* tail = this->ownerDocument()->CreateTextNode(xmlWidth<Text>::FromWide(view.substr(at)));
    this->ChangeValue() = xmlWidth<Text>::FromWide(view.substr(0, at));
    if (this->parentNode()) this->parentNode()->InsertBefore(tail, this->nextSibling());
    return tail;
}

template <class Text>
std::unique_ptr<xmlBasicNode<Text>> xmlBasicText<Text>::CloneInto(xmlBasicDocument<Text>& document) const {
    return document.template MakeData<xmlBasicText<Text>>(this->NodeValue());
}

template <class Text>
void xmlBasicText<Text>::AppendStartMarkup(Text& out, int) const {
    xmlAppendText(out, this->NodeValue());
}

template <class Text>
std::unique_ptr<xmlBasicNode<Text>>
xmlBasicCDATASection<Text>::CloneInto(xmlBasicDocument<Text>& document) const {
    return document.template MakeData<xmlBasicCDATASection<Text>>(this->NodeValue());
}

template <class Text>
void xmlBasicCDATASection<Text>::AppendStartMarkup(Text& out, int) const {
    xmlAppendCDATA(out, this->NodeValue());
}

template <class Text>
std::unique_ptr<xmlBasicNode<Text>> xmlBasicComment<Text>::CloneInto(xmlBasicDocument<Text>& document) const {
    return document.template MakeData<xmlBasicComment<Text>>(this->NodeValue());
}

template <class Text>
void xmlBasicComment<Text>::AppendStartMarkup(Text& out, int) const {
    xmlAppend(out, "<!--");
    xmlAppendComment(out, this->NodeValue());
    xmlAppend(out, "-->");
    // Inside an element the line break would be read back as text.
    const xmlBasicNode<Text>* parent = this->parentNode();
    if (parent && parent->nodeType() == xmlNodeKinds::DOCUMENT_NODE) xmlAppend(out, "\r\n");
}

template <class Text>
std::unique_ptr<xmlBasicNode<Text>>
xmlBasicProcessingInstruction<Text>::CloneInto(xmlBasicDocument<Text>& document) const {
    return document.MakeInstruction(this->NodeName(), this->NodeValue());
}

template <class Text>
void xmlBasicProcessingInstruction<Text>::AppendStartMarkup(Text& out, int) const {
    xmlAppend(out, "<?");
    out += this->NodeName();
    out += ' ';
    xmlAppendInstruction(out, this->NodeValue());
    xmlAppend(out, "?>");
}

template class xmlBasicCharacterData<std::string>;
template class xmlBasicText<std::string>;
template class xmlBasicCDATASection<std::string>;
template class xmlBasicComment<std::string>;
template class xmlBasicProcessingInstruction<std::string>;
template class xmlBasicCharacterData<std::u16string>;
template class xmlBasicText<std::u16string>;
template class xmlBasicCDATASection<std::u16string>;
template class xmlBasicComment<std::u16string>;
template class xmlBasicProcessingInstruction<std::u16string>;
