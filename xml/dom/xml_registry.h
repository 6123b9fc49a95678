// Names with numbers: another library registers its element classes and attribute names at start-up, before
// any document is built. Documents then make its classes, and nodes carry the numbers. For narrow texts only.
#pragma once

#include "xml/dom/xml_forward.h"

#include <cstdint>

// Returns a new object of a class derived from xmlElement.
using xmlElementFactory = xmlElement* (*)();

void RegisterElementFactoryWithCodes(int namespaceCode, int nameCode, const std::string& name,
                                     xmlElementFactory factory);
void RegisterNamespaceCode(int code, const std::string& namespaceURI);
void RegisterAttributeCode(int namespaceCode, int nameCode, const std::string& name);
void ClearXmlRegistries();

// What the documents ask. Names without a row have the codes 0 and 0 and no factory.
struct xmlNameCodes {
    int16_t namespaceCode = 0;
    int16_t nameCode = 0;
    xmlElementFactory factory = nullptr;
};
// A row without a namespace, else the last one with the name.
xmlNameCodes FindElementCodes(const std::string& tagName);
// The row of that namespace, else the last one with the name.
xmlNameCodes FindElementCodes(const std::string& namespaceURI, const std::string& localName);
xmlNameCodes FindAttributeCodes(const std::string& name);
xmlNameCodes FindAttributeCodes(const std::string& namespaceURI, const std::string& localName);

inline xmlNameCodes FindElementCodes(const std::u16string&) {
    return {};
}
inline xmlNameCodes FindElementCodes(const std::u16string&, const std::u16string&) {
    return {};
}
inline xmlNameCodes FindAttributeCodes(const std::u16string&) {
    return {};
}
inline xmlNameCodes FindAttributeCodes(const std::u16string&, const std::u16string&) {
    return {};
}
