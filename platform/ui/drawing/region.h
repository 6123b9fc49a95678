// Shapes as exact sets of pixels.
#pragma once

#include "platform/ui/window/surface.h"

namespace plat {

// A rectangle whose corners are quarters of an ellipse of that size; an ellipse when it is as large as the
// box. A pixel belongs to it when its centre does.
QRegion RoundedArea(const QRect& box, int ellipseWidth, int ellipseHeight);

// The pixels that have a neighbour outside, above, below, left or right: a line one pixel thick.
QRegion OutlineOf(const QRegion& area);

enum class RegionMix;
QRegion MixRegions(const QRegion& a, const QRegion& b, RegionMix how);

} // namespace plat
