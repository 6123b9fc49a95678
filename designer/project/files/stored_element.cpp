#include "designer/project/files/stored_element.h"

#include "engine/text/text_encoding.h"
#include "platform/base/text/number_text.h"
#include "xml/dom/xml_dom_exception.h"
#include "xml/text/xml_parser.h"
#include "xml/text/xml_width.h"

namespace {

QString Unicode(const std::u16string& text) {
    return QStringView(text).toString();
}

// An editor can have converted the text and left its declaration.
bool IsUtf8UnderShiftJis(std::string_view bytes) {
    const QLatin1StringView declaration(bytes.substr(0, bytes.find("?>")));
    return declaration.startsWith(QLatin1StringView("<?xml")) &&
           declaration.contains(QLatin1StringView("shift_jis"), Qt::CaseInsensitive) && IsUtf8Text(bytes);
}

} // namespace

StoredElement StoredElement::Parse(std::string_view bytes, int* badLine) {
    if (IsUtf8UnderShiftJis(bytes)) return Parse("\xEF\xBB\xBF" + std::string(bytes), badLine);
    saxBytesReader source(bytes);
    xmlParserW parser;
    try {
        if (!parser.Parse(source)) {
            if (badLine) *badLine = parser.errorLine();
            return {};
        }
    } catch (const xmlDOMExceptionW&) {
        return {};
    }
    StoredElement top;
    top.node_ = parser.DetachDocument();
    top.document_.reset(top.node_, [](xmlNodeW* document) { document->Release(); });
    return top;
}

QString StoredElement::Name() const {
    return node_ ? Unicode(node_->NodeName()) : QString();
}

std::optional<QString> StoredElement::Attribute(const char* name) const {
    if (!node_) return std::nullopt;
    for (const xmlNodeW* attribute : node_->Attributes())
        if (xmlEquals<std::u16string>(attribute->NodeName(), name)) return Unicode(attribute->GetNodeValue());
    return std::nullopt;
}

int StoredElement::Number(const char* name) const {
    return plat::ParseInt(Value(name).toStdString());
}

StoredAttributes StoredElement::Attributes() const {
    StoredAttributes all;
    if (!node_) return all;
    for (const xmlNodeW* attribute : node_->Attributes())
        all.emplace_back(Unicode(attribute->NodeName()), Unicode(attribute->GetNodeValue()));
    return all;
}

QString StoredElement::Text() const {
    return node_ ? Unicode(node_->GetText()) : QString();
}

std::vector<StoredElement> StoredElement::Children() const {
    std::vector<StoredElement> children;
    for (xmlNodeW* child = node_ ? node_->firstChild() : nullptr; child; child = child->nextSibling())
        if (child->IsElement()) children.push_back(At(child));
    return children;
}

StoredElement StoredElement::First(const char* name) const {
    return At(NextNamed(node_, name));
}

std::vector<StoredElement> StoredElement::All(const char* name) const {
    std::vector<StoredElement> all;
    for (xmlNodeW* at = node_; (at = NextNamed(at, name));) all.push_back(At(at));
    return all;
}

StoredElement StoredElement::At(xmlNodeW* node) const {
    StoredElement element = *this;
    element.node_ = node;
    return element;
}

xmlNodeW* StoredElement::NextNamed(xmlNodeW* after, const char* name) const {
    for (xmlNodeW* at = after; at;) {
        if (at->firstChild()) {
            at = at->firstChild();
        } else {
            while (at != node_ && !at->nextSibling()) at = at->parentNode();
            if (at == node_) break;
            at = at->nextSibling();
        }
        if (at->IsElement() && xmlEquals<std::u16string>(at->NodeName(), name)) return at;
    }
    return nullptr;
}
