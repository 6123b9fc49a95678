// What a text stands for: typed into a field or a cell, pasted there, or loaded into a column.
#pragma once

#include "engine/core/value/ozr_data.h"
#include "platform/base/types.h"

// A value of that type. A number or date may be written as the picture shows it: "$1,234.50" is 1234.5.
// Anything else that is no number is 0. What the picture of a date leaves out comes from the one before.
OzrData ReadTypedValue(std::string_view text, OzrDataType type, std::string_view picture,
                       const OzrLocale& locale, double dateBefore = 0);

// Several cells of a spreadsheet are one text, with a blank for each tab and line break, but never one
// number.
plat::Text PastedLine(plat::TextView text, OzrDataType type);

// What a key types where such a value is entered: the number pad's decimal key gives a number its point.
char16_t TypedCharacter(char16_t character, plat::LPARAM keyData, OzrDataType type);
