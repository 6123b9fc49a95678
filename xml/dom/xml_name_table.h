#pragma once

#include "xml/dom/xml_forward.h"

#include <cstdint>
#include <unordered_map>

// A valid name with its parts, which stay empty when it was given without a namespace.
template <class Text>
struct xmlBasicName {
    Text nodeName, namespaceURI, prefix, localName;

    // What nodes are called that have no names of their own, such as "#text".
    static const xmlBasicName& OfKind(int16_t nodeType);
};

// The names in a document: nodes that are called the same share one.
template <class Text>
class xmlBasicNameTable {
public:
    // These raise INVALID_CHARACTER_ERR and NAMESPACE_ERR.
    const xmlBasicName<Text>& Get(const Text& name);
    const xmlBasicName<Text>& Get(const Text& namespaceURI, const Text& qualifiedName);

private:
    // By the name, or by the namespace, a blank and the qualified name. No name has a blank, but what callers
    // ask for may have: then the entry found is another one.
    std::unordered_map<Text, xmlBasicName<Text>> names_;
};
