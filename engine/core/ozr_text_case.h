// Comparisons that ignore the case of ASCII letters, but not of second bytes that look like them.
#pragma once

#include "platform/base/codepage.h"

constexpr char ToLowerAscii(char c) {
    return c >= 'A' && c <= 'Z' ? static_cast<char>(c + ('a' - 'A')) : c;
}

inline bool BeginsWithIgnoringCase(std::string_view text, std::string_view name) {
    if (text.size() < name.size()) return false;
    for (size_t at = 0; at < name.size();) {
        const size_t length = plat::CharLength(name, at);
        const bool same = length == 2 ? text.substr(at, 2) == name.substr(at, 2)
                                      : ToLowerAscii(text[at]) == ToLowerAscii(name[at]);
        if (!same) return false;
        at += length;
    }
    return true;
}
