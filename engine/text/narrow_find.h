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

// The first place at or behind the start where the other text stands; npos: nowhere. Scripts also search
// texts that they have yet to convert from UTF-8.
size_t FindCharacters(std::string_view text, std::string_view sought, size_t start = 0);

// The last place at or before the start.
size_t FindLastCharacters(std::string_view text, std::string_view sought, size_t start);
