#pragma once

#include "platform/base/types.h"

struct SvgColor {
    static constexpr uint32_t black = 0, white = 0xFFFFFF;

    uint32_t rgb = white; // red in the highest byte

    // Hexadecimal digits, "rgb(...)" or a keyword. What is not understood is white.
    static SvgColor Parse(std::string_view text);
    static SvgColor Grey(int level) { return {static_cast<uint32_t>(level) * 0x010101}; }

    plat::COLORREF ToColorRef() const { return plat::RGB(rgb >> 16 & 0xFF, rgb >> 8 & 0xFF, rgb & 0xFF); }
};
