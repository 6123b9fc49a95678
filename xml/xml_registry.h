// Names with numbers: another library registers its element classes and attribute names at start-up, before
// any document is built. Documents then make its classes, and nodes carry the numbers. For narrow texts only.
#pragma once

#include "xml/xml_forward.h"

// Returns a new object of a class derived from xmlElement.
using xmlElementFactory = xmlElement* (*)();

void RegisterElementFactoryWithCodes(int namespaceCode, int nameCode, const std::string& name,
                                     xmlElementFactory factory);
void RegisterNamespaceCode(int code, const std::string& namespaceURI);
void RegisterAttributeCode(int namespaceCode, int nameCode, const std::string& name);
void ClearXmlRegistries();
