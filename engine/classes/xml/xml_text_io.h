// Documents from text and to text, by way of scripts' files and their like.
#pragma once

#include "engine/classes/xml/xml_errors.h"
#include "xml/dom/xml_document.h"
#include "xml/dom/xml_ref.h"

// All throw XmlError, and xmlDOMException for what no tree may hold.

// What stands before the first "<" is passed over. Bytes without a declared encoding are UTF-8.
xmlRef<xmlDocument> ParseXmlText(std::string_view text);
// A text that a script has, and is likely to have written itself: it needs no declaration.
xmlRef<xmlDocument> ParseScriptText(std::string_view text);
// The same, with the script's address.
xmlRef<xmlDocument> ParseScriptXml(IOzrContext& context, std::string_view text);
// Unless it declares an encoding, a literal block is the script's own text.
xmlRef<xmlDocument> ParseXmlLiteral(IOzrContext& context, std::string_view text);

// Reads by "ReadLine", or all at once by "Read" where the source has that. None: a method failed, its error
// is pending.
xmlRef<xmlDocument> LoadXml(const OzrData& source, bool atOnce);

// Writes by "WriteString" in the named encoding; without one as scripts see the text.
// False: the method failed, its error is pending.
bool SaveXml(const xmlDocument& document, const OzrData& target, const std::optional<std::string>& encoding);
