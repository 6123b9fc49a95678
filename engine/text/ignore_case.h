// Comparisons that ignore the case of ASCII letters; double-byte characters compare exactly.
#pragma once

#include "engine/text/dual_string.h"

#include <string_view>

constexpr char ToLowerAscii(char c) {
    return c >= 'A' && c <= 'Z' ? static_cast<char>(c + ('a' - 'A')) : c;
}

// Changes ASCII letters, and no second byte that looks like one.
std::string LowerCase(std::string text);

// How the engine compares names.
bool EqualsIgnoreCase(std::string_view a, std::string_view b);

// Looks at no more than the first bytes.
bool EqualsIgnoreCaseN(std::string_view a, std::string_view b, size_t bytes);

// "*" stands for any text up to the first place where the next character of the pattern is found.
bool MatchWildcardIgnoreCase(std::string_view name, std::string_view pattern);

// Below, at or above 0 as the first text stands before, with or behind the second.
int CompareIgnoreCase(const DualString& a, const DualString& b);

inline bool DualStringLessIgnoreCase(const DualString& a, const DualString& b) {
    return CompareIgnoreCase(a, b) < 0;
}
inline bool DualStringGreaterIgnoreCase(const DualString& a, const DualString& b) {
    return CompareIgnoreCase(a, b) > 0;
}
inline bool DualStringLessEqualIgnoreCase(const DualString& a, const DualString& b) {
    return CompareIgnoreCase(a, b) <= 0;
}
inline bool DualStringGreaterEqualIgnoreCase(const DualString& a, const DualString& b) {
    return CompareIgnoreCase(a, b) >= 0;
}
inline bool DualStringEqualsIgnoreCase(const DualString& a, const DualString& b) {
    return CompareIgnoreCase(a, b) == 0;
}
inline bool DualStringNotEqualIgnoreCase(const DualString& a, const DualString& b) {
    return CompareIgnoreCase(a, b) != 0;
}
