// Tells readings of the same bytes apart by how much they look like a text that somebody has written.
#pragma once

#include <string_view>

// Japanese in a wrong encoding is full of rare kanji, of half-width katakana in an order that nobody can
// speak, and of single letters from far away. Each counts the more, the less it is to be expected.
int CountOddCharacters(std::string_view utf8);
