#pragma once

#include "xml/dom/xml_document.h"

template <class Text>
class xmlBasicDOMImplementation {
public:
    virtual ~xmlBasicDOMImplementation() = default;
    // The one that serves the whole process.
    static xmlBasicDOMImplementation& Instance();

    // A document with its document element; the caller gets a reference.
    xmlBasicDocument<Text>* CreateDocument(const Text& namespaceURI, const Text& qualifiedName);
    // "xml" with "1.0" and "dom" with "2.0"; the empty version fits both.
    bool HasFeature(const Text& feature, const Text& version) const;
};

extern template class xmlBasicDOMImplementation<std::string>;
extern template class xmlBasicDOMImplementation<std::u16string>;
