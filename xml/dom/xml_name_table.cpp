#include "xml/dom/xml_name_table.h"

#include "xml/dom/xml_dom_exception.h"
#include "xml/dom/xml_names.h"
#include "xml/dom/xml_node.h"
#include "xml/text/xml_width.h"

#include <array>

template <class Text>
const xmlBasicName<Text>& xmlBasicName<Text>::OfKind(int16_t nodeType) {
    static const auto names = [] {
        std::array<xmlBasicName, xmlNodeKinds::NOTATION_NODE + 1> made;
        made[xmlNodeKinds::TEXT_NODE].nodeName = xmlMake<Text>("#text");
        made[xmlNodeKinds::CDATA_SECTION_NODE].nodeName = xmlMake<Text>("#cdata-section");
        made[xmlNodeKinds::COMMENT_NODE].nodeName = xmlMake<Text>("#comment");
        made[xmlNodeKinds::DOCUMENT_NODE].nodeName = xmlMake<Text>("#document");
        made[xmlNodeKinds::DOCUMENT_FRAGMENT_NODE].nodeName = xmlMake<Text>("#document-fragment");
        return made;
    }();
    return names[static_cast<size_t>(nodeType)];
}

template <class Text>
const xmlBasicName<Text>& xmlBasicNameTable<Text>::Get(const Text& name) {
    const auto found = names_.find(name);
    if (found != names_.end() && found->second.nodeName == name) return found->second;
    if (!IsValidXmlName(name)) throw xmlBasicDOMException<Text>(xmlDOMErrors::INVALID_CHARACTER_ERR);
    return names_.emplace(name, xmlBasicName<Text>{name, {}, {}, {}}).first->second;
}

template <class Text>
const xmlBasicName<Text>& xmlBasicNameTable<Text>::Get(const Text& namespaceURI, const Text& qualifiedName) {
    Text key = namespaceURI;
    key += ' ';
    key += qualifiedName;
    const auto found = names_.find(key);
    if (found != names_.end() && found->second.nodeName == qualifiedName) return found->second;
    if (!IsValidXmlName(qualifiedName)) throw xmlBasicDOMException<Text>(xmlDOMErrors::INVALID_CHARACTER_ERR);
    xmlBasicName<Text> name{qualifiedName, namespaceURI, {}, {}};
    if (!SplitQualifiedName(namespaceURI, qualifiedName, name.prefix, name.localName))
        throw xmlBasicDOMException<Text>(xmlDOMErrors::NAMESPACE_ERR);
    return names_.emplace(std::move(key), std::move(name)).first->second;
}

template struct xmlBasicName<std::string>;
template struct xmlBasicName<std::u16string>;
template class xmlBasicNameTable<std::string>;
template class xmlBasicNameTable<std::u16string>;
