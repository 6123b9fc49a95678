// Backslash escapes in search and replace texts. They stand for bytes, so the result need not be valid UTF-8.
#pragma once

#include <string>
#include <string_view>

std::string ExpandOctalEscapes(std::string_view text); // only \0 with two octal digits
std::string ExpandCEscapes(std::string_view text);

// In a regular expression all but the octal ones are left to the matcher.
std::string ExpandEscapes(std::string_view text, bool isOn, bool isRegularExpression);
