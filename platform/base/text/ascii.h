// Plain digits and letters, whatever the process locale says, for characters of any width.
#pragma once

namespace plat {

constexpr bool IsDigit(char32_t character) {
    return character >= U'0' && character <= U'9';
}
constexpr bool IsLetter(char32_t character) {
    return (character >= U'A' && character <= U'Z') || (character >= U'a' && character <= U'z');
}

} // namespace plat
