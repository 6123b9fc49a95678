// Texts from other systems on their way to code page 932, which has each kana with its mark as one character.
#pragma once

#include <string>
#include <string_view>

namespace plat {

// Joins kana with the marks that follow them. A mark that joins none stands by itself. What chooses between
// drawings of the same character (variation selectors) is left out.
std::u16string JoinKanaMarks(std::u16string_view text);

} // namespace plat
