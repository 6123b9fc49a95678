// From paths to the drawing layer.
#pragma once

#include "svg/geometry/svg_area.h"

// Makes it the context's path, moved by the offset: ready to be filled or stroked. The context counts in such
// parts of a pixel, and so does the offset.
void TracePath(plat::HDC dc, const SvgPath& path, plat::POINT offset, int parts = 1);

// Keeps of the context's clip what lies in one of the areas.
void NarrowClip(plat::HDC dc, std::vector<SvgArea> areas, plat::POINT offset = {});

plat::RECT VisibleRect(plat::HDC dc);
