// From paths to the drawing layer.
#pragma once

#include "platform/ui/drawing/handles.h"
#include "svg/geometry/svg_area.h"

// Makes it the context's path, moved by the offset: ready to be filled or stroked. The context counts in such
// parts of a pixel, and so does the offset.
void TracePath(plat::HDC dc, const SvgPath& path, plat::POINT offset, int parts = 1);

// What lies in one of the areas, cut to the visible rectangle, and then moved.
plat::OwnedRegion RegionOf(std::vector<SvgArea> areas, const plat::RECT& visible, plat::POINT offset);
// Keeps of the context's clip what lies in the region.
void NarrowClip(plat::HDC dc, plat::HRGN region);

plat::RECT VisibleRect(plat::HDC dc);
