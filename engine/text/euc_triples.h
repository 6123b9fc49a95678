// What EUC-JP writes in three bytes: the characters of JIS X 0212, most of which code page 932 lacks, and
// those of that page which other systems add, such as 髙.
#pragma once

#include <string_view>

constexpr size_t eucTripleLength = 3;

// Of a code at the start of the bytes; 0 for any other.
char16_t CharacterOfEucTriple(std::string_view bytes);

// Empty for a character that EUC-JP has in two bytes, or not at all.
std::string_view EucTripleOf(char32_t character);
