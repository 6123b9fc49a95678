// Searches that never take the second byte of a character for one of its own.
#pragma once

#include "platform/base/text/codepage.h"

#include <string_view>

// The first place at or after the start that holds one of the characters; the end of the text when there is
// none.
inline size_t FindAnyOf(std::string_view text, std::string_view characters, size_t start = 0) {
    while (start < text.size()) {
        const size_t length = plat::CharLength(text, start);
        if (length == 1 && characters.find(text[start]) != std::string_view::npos) return start;
        start += length;
    }
    return text.size();
}

// The first place that holds the other text; npos: none.
size_t FindCharacters(std::string_view text, std::string_view sought);

// The first place at or behind the start, and the last one at or before it, also in a text that a script has
// yet to convert from UTF-8.
size_t FindInScriptText(std::string_view text, std::string_view sought, size_t start = 0);
size_t FindLastInScriptText(std::string_view text, std::string_view sought, size_t start);
