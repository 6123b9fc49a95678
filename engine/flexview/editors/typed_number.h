// Numbers that a person types as a column shows them.
#pragma once

#include <string>
#include <string_view>

struct OzrLocale;

// "$1,234.50" becomes "1234.50": without the commas between digits, and without what the picture puts in
// front.
std::string PlainNumberText(std::string_view typed, std::string_view picture, const OzrLocale& locale);
