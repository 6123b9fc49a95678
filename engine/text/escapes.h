// Escapes of XML text and of quoted script literals.
#pragma once

#include <string>
#include <string_view>

// What stands for a character in XML, empty for most. Readers turn plain tabs and line breaks in attributes
// into blanks, so these are written as references there.
constexpr std::string_view XmlEntityOf(char16_t character, bool inAttribute = false) {
    switch (character) {
    case '"': return "&quot;";
    case '&': return "&amp;";
    case '<': return "&lt;";
    case '>': return "&gt;";
    case '\t': return inAttribute ? "&#9;" : "";
    case '\n': return inAttribute ? "&#10;" : "";
    case '\r': return inAttribute ? "&#13;" : "";
    }
    return "";
}

// Escapes the double quote, "&", "<" and ">". Texts that are not double-byte ask for single bytes.
std::string XmlEscapeText(std::string_view text, bool singleBytes = false);

// Knows these four entities only.
std::string XmlUnescapeText(std::string_view text);

std::string EscapeQuotesAndBackslashes(std::string_view text);
std::string UnescapeBackslashes(std::string_view text);
