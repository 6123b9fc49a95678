#pragma once

#include "svg/resources/svg_pixel_buffer.h"
#include "svg/shapes/svg_shape.h"

enum class SvgShapePart { Fill, Stroke };

// An element that paints others: a gradient or a pattern.
class SvgPaintServer : public SvgElement {
public:
    struct Job {
        const SvgShape& shape;
        double opacity; // of the part; the caller applies it, but for the grey levels of a mask
        plat::RECT area;
        const SvgPixelBuffer& coverage; // white where the part lies
        const SvgPixelBuffer& target;   // holds what lies behind
    };

    virtual bool CanPaint(SvgShapePart) const { return true; }
    virtual void Paint(SvgRenderer& renderer, const Job& job) = 0;
};
