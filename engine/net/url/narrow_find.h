// Searches in narrow text that never take the second byte of a character for one of its own.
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
