#pragma once

#include "svg/geometry/svg_color.h"
#include "svg/resources/svg_font.h"

#include <deque>
#include <tuple>

// The pens, brushes and fonts that a drawing used last. What it hands out holds until four more of the kind
// have been asked for.
class SvgResources {
public:
    plat::HPEN GetPen(int width, SvgColor color, plat::UINT style);
    // The bits of a pattern are black pixels in a tile of 4 by 4, the lowest one at the top left.
    plat::HBRUSH GetBrush(SvgColor color, uint16_t pattern = 0);
    const SvgFont& GetFont(const SvgFontDescription& description);

private:
    template <class Key, class Value>
    using Cache = std::deque<std::pair<Key, Value>>;

    Cache<std::tuple<int, uint32_t, plat::UINT>, plat::OwnedPen> pens_;
    Cache<std::pair<uint32_t, uint16_t>, plat::OwnedBrush> brushes_;
    Cache<SvgFontDescription, SvgFont> fonts_;
};
