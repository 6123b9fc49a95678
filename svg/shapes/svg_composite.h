// Opacity, masks and paint servers. The target has no transparency of its own, so area and line are painted
// on copies of its pixels, and mixed into them.
#pragma once

#include "svg/shapes/svg_paint_server.h"
#include "svg/tree/svg_containers.h"

struct SvgEffects {
    SvgPaintServer* fill = nullptr;
    SvgPaintServer* stroke = nullptr;
    SvgMask* mask = nullptr;
};

// Nothing of the shape lies outside of `drawn`.
void PaintShape(SvgRenderer& renderer, plat::HDC dc, const SvgShape& shape, const SvgEffects& effects,
                const plat::RECT& drawn);
