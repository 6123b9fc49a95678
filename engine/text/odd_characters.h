// Tells readings of the same bytes apart by what nobody writes.
#pragma once

#include <cstddef>
#include <string_view>

// Characters of a text in code page 932 that stand where Japanese has none: half-width katakana beside kanji
// or in an order that nobody can speak, and codes without a character. Stops at enough of them.
size_t CountOddCharacters(std::string_view narrow, size_t enough = std::string_view::npos);

// Whether a text in UTF-8 has a single character of those that hardly anybody uses, a word in letters of two
// alphabets, or what is a frequent Japanese name in code page 932.
bool HasOddWord(std::string_view utf8);

// Whether a text that is also sound UTF-8 rather is half-width katakana: ﾊｲ and ﾅｼ are words, and would be a
// single letter each.
bool HoldsWordsOfKana(std::string_view bytes);

// Whether a text that is sound in both encodings rather is UTF-8, where scripts are read in code page 932:
// that says what nobody writes, or the UTF-8 is everyday Japanese.
bool IsRatherUtf8(std::string_view bytes);
