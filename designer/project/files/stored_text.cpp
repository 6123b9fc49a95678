#include "designer/project/files/stored_text.h"

#include "xml/text/xml_escape.h"

namespace {

bool IsForbidden(QChar c) {
    return (c < u' ' && c != u'\t' && c != u'\n' && c != u'\r') || c.unicode() >= 0xFFFE;
}

} // namespace

StoredText::StoredText(const char* encoding) {
    Append(QString("<?xml version=\"1.0\" encoding=\"%1\"?>\r\n\r\n").arg(encoding));
}

void StoredText::Comment(const QString& text) {
    Append(QString("<!-- %1 -->\r\n").arg(text));
}

void StoredText::Open(const QString& element, const StoredAttributes& attributes) {
    StartTag(element, attributes);
    text_ += u">\r\n";
    open_.push_back(element);
}

void StoredText::OpenRoot() {
    Open("YoxDesigner", {{"fileversion", currentFileVersion}});
}

void StoredText::Close() {
    const QString element = open_.back();
    open_.pop_back();
    if (element.isEmpty()) return;
    StartLine();
    text_ += u"</";
    Append(element);
    text_ += u">\r\n";
}

void StoredText::Empty(const QString& element, const StoredAttributes& attributes) {
    StartTag(element, attributes);
    text_ += u" />\r\n";
}

void StoredText::WithText(const QString& element, const QString& text) {
    StartTag(element, {});
    text_ += u'>';
    AppendEscaped(text);
    Append(QString("</%1>\r\n").arg(element));
}

std::string StoredText::Finish() {
    return "\xEF\xBB\xBF" + FinishWithoutMark();
}

std::string StoredText::FinishWithoutMark() {
    while (!open_.empty()) Close();
    return plat::Utf8FromWide(text_);
}

void StoredText::StartTag(const QString& element, const StoredAttributes& attributes) {
    StartLine();
    text_ += u'<';
    Append(element);
    for (const auto& [name, value] : attributes) {
        text_ += u' ';
        Append(name);
        text_ += u"=\"";
        AppendEscaped(value);
        text_ += u'"';
    }
}

// A pasted control character is left out: with it the whole file could never be read again.
void StoredText::AppendEscaped(const QString& value) {
    std::u16string kept = value.toStdU16String();
    std::erase_if(kept, IsForbidden);
    xmlAppendAttributeValue(text_, kept);
}

bool CanBeStored(const QString& text) {
    return std::ranges::none_of(text, IsForbidden);
}
