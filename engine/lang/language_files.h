// The XML files of a language folder, and the English ones that every program has built in.
#pragma once

#include "xml/dom/xml_document.h"
#include "xml/dom/xml_ref.h"

// Null when the file is missing or damaged.
xmlRef<xmlDocument> ReadLanguageFile(const std::string& diskName);

// By its name, such as "system.xml"; null when there is none of that name.
xmlRef<xmlDocument> ReadBuiltInFile(std::string_view name);
