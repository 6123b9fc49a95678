// The first colours of the palette, and the names under which scripts know their numbers.
#pragma once

#include "engine/core/classes/class_rows.h"

#include <array>
#include <utility>

namespace PaletteTable {

constexpr int size = 116;
constexpr int namedColors = 16, repeatedColors = 4, shades = 15;
constexpr int firstShade = namedColors + repeatedColors;

inline constexpr std::array<uint32_t, namedColors> standardColors = {
    0x000000, 0xFFFFFF, 0x808080, 0xC0C0C0, 0x800000, 0xFF0000, 0x808000, 0xFFFF00,
    0x008000, 0x00FF00, 0x008080, 0x00FFFF, 0x000080, 0x0000FF, 0x800080, 0xFF00FF};

inline constexpr std::array<const char*, namedColors> standardNames = {
    "$BLACK",  "$WHITE", "$DGRAY", "$LGRAY", "$DRED",  "$RED",  "$DYELLOW",  "$YELLOW",
    "$DGREEN", "$GREEN", "$DCYAN", "$CYAN",  "$DBLUE", "$BLUE", "$DMAGENTA", "$MAGENTA"};

// Red, yellow, green, cyan, blue, magenta: the channels that belong to the hue.
inline constexpr std::array<uint32_t, 6> hues = {0xFF0000, 0xFFFF00, 0x00FF00, 0x00FFFF, 0x0000FF, 0xFF00FF};
// What these channels have, and what the others have.
inline constexpr std::array<std::pair<uint32_t, uint32_t>, shades> shadeChannels = {{{0xFF, 0xCC},
                                                                                     {0xFF, 0x99},
                                                                                     {0xFF, 0x66},
                                                                                     {0xFF, 0x33},
                                                                                     {0xFF, 0x00},
                                                                                     {0xCC, 0x00},
                                                                                     {0x99, 0x00},
                                                                                     {0x66, 0x00},
                                                                                     {0x33, 0x00},
                                                                                     {0xCC, 0x33},
                                                                                     {0xCC, 0x66},
                                                                                     {0x99, 0x33},
                                                                                     {0xCC, 0x99},
                                                                                     {0x66, 0x33},
                                                                                     {0x99, 0x66}}};
inline constexpr std::array<uint32_t, 6> grays = {0xFFFFFF, 0xCCCCCC, 0x999999, 0x666666, 0x333333, 0x000000};

// As RRGGBB.
constexpr std::array<uint32_t, size> MakeColors() {
    std::array<uint32_t, size> colors{};
    size_t at = 0;
    for (const uint32_t color : standardColors) colors[at++] = color;
    for (size_t i = 0; i < repeatedColors; i++) colors[at++] = standardColors[i];
    for (const uint32_t hue : hues)
        for (const auto& [own, other] : shadeChannels)
            colors[at++] = (hue & own * 0x010101) | (~hue & other * 0x010101 & 0xFFFFFF);
    for (const uint32_t gray : grays) colors[at++] = gray;
    return colors;
}
inline constexpr auto firstColors = MakeColors();

// "$RRGGBB" for each colour from the first shade on.
using HexName = std::array<char, 8>;
constexpr auto MakeHexNames() {
    std::array<HexName, size - firstShade> made{};
    for (size_t i = 0; i < made.size(); i++) {
        made[i][0] = '$';
        for (size_t digit = 0; digit < 6; digit++)
            made[i][digit + 1] = "0123456789ABCDEF"[firstColors[i + firstShade] >> (20 - 4 * digit) & 15];
    }
    return made;
}
inline constexpr auto hexNames = MakeHexNames();

constexpr auto MakeColorNames() {
    std::array<OzrConstantEntry, 1 + namedColors + hexNames.size()> rows{};
    rows[0] = {.name = "$STD", .integer = 0};
    for (size_t i = 0; i < namedColors; i++)
        rows[i + 1] = {.name = standardNames[i], .integer = static_cast<int32_t>(i) + 1};
    for (size_t i = 0; i < hexNames.size(); i++)
        rows[1 + namedColors + i] = {.name = hexNames[i].data(),
                                     .integer = static_cast<int32_t>(i) + firstShade + 1};
    return rows;
}
inline constexpr auto names = MakeColorNames();

} // namespace PaletteTable
