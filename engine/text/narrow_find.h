// Searches in narrow text that never take the second byte of a character for one of its own.
#pragma once

#include "platform/base/text/codepage.h"

#include <string_view>

// Whether the byte at the offset is the second one of a character.
inline bool IsSecondByte(std::string_view narrow, size_t offset) {
    if (offset >= narrow.size() || !plat::IsTrailByte(static_cast<unsigned char>(narrow[offset])))
        return false;
    size_t leads = 0; // other bytes end a character for certain
    while (leads < offset && plat::IsLeadByte(static_cast<unsigned char>(narrow[offset - leads - 1])))
        ++leads;
    return leads % 2 == 1;
}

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

// The first place at or behind the start where the other text stands; npos: nowhere.
inline size_t FindCharacters(std::string_view text, std::string_view sought, size_t start = 0) {
    size_t known = 0; // a character begins there
    for (size_t at = text.find(sought, start); at != text.npos; at = text.find(sought, known)) {
        if (!IsSecondByte(text.substr(known), at - known)) return at;
        known = at + 1;
    }
    return text.npos;
}

// The last place at or before the start.
inline size_t FindLastCharacters(std::string_view text, std::string_view sought, size_t start) {
    size_t at = text.rfind(sought, start);
    while (at != text.npos && IsSecondByte(text, at)) at = text.rfind(sought, at - 1);
    return at;
}
