// Escapes of XML text and of quoted script literals.
#pragma once

#include <string>
#include <string_view>

// Escapes the double quote, "&", "<" and ">". Texts that are not double-byte ask for single bytes.
std::string XmlEscapeText(std::string_view text, bool singleBytes = false);

// Knows these four entities only.
std::string XmlUnescapeText(std::string_view text);

std::string EscapeQuotesAndBackslashes(std::string_view text);
std::string UnescapeBackslashes(std::string_view text);
