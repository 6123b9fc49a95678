#pragma once

#include "xml/dom/xml_forward.h"

// By the character classes of XML 1.0, second edition.
template <class Text>
bool IsValidXmlName(const Text& name);
// The same without a colon.
template <class Text>
bool IsValidXmlNCName(const Text& name);

// False when the name does not fit its namespace. Without a colon the prefix stays as it is.
template <class Text>
bool SplitQualifiedName(const Text& namespaceURI, const Text& qualifiedName, Text& prefix, Text& localName);

extern template bool IsValidXmlName(const std::string&);
extern template bool IsValidXmlName(const std::u16string&);
extern template bool IsValidXmlNCName(const std::string&);
extern template bool IsValidXmlNCName(const std::u16string&);
extern template bool SplitQualifiedName(const std::string&, const std::string&, std::string&, std::string&);
extern template bool SplitQualifiedName(const std::u16string&, const std::u16string&, std::u16string&,
                                        std::u16string&);
