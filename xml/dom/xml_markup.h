#pragma once

#include "xml/dom/xml_forward.h"

// Quotation marks, ampersands and angle brackets as entities.
template <class Text>
Text MarkupEscape(const Text& text);

extern template std::string MarkupEscape(const std::string&);
extern template std::u16string MarkupEscape(const std::u16string&);

// The encoding that declarations name. Texts declared in it are read as code page 932. The locale settings
// change it while they load, before anything else reads it.
extern std::string xmlNativeEncoding;
extern const std::u16string xmlNativeEncodingW;
