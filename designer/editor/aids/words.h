// Words of a UTF-8 text.
#pragma once

#include <string>
#include <string_view>
#include <vector>

constexpr bool IsInsideCharacter(char byte) {
    return (byte & 0xC0) == 0x80;
}

bool IsWordByte(char byte);

std::string_view WordAt(std::string_view text, size_t position); // empty unless a word's character is there

// At most so many bytes from the front, or from the back, in whole characters.
std::string_view CutToLength(std::string_view text, size_t length);
std::string_view LastBytes(std::string_view text, size_t length);

// The beginning of a word that ends the text.
std::string_view WordRoot(std::string_view before, std::string_view expressionCharacters);

// The longer words that begin like the root in front of the caret, sorted without regard to case.
std::vector<std::string> WordsLike(std::string_view text, size_t caret, std::string_view root);
