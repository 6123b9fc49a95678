// The widths of characters in 32nds of the font's size.
#pragma once

#include <cstdint>

namespace WidthTables {

// ASCII, half-width katakana, then the two-byte codes from 0x8140 to 0x8396.
extern const uint8_t gothic[620], mincho[620];
// ASCII: regular, bold, italic, bold italic.
extern const uint8_t times[4][95];

} // namespace WidthTables
