#pragma once

#include "svg/tree/svg_element.h"

// How a shape's area and its line are painted, where no paint server does it.
struct SvgPaintStyle {
    struct Paint {
        bool isOn = false;
        SvgColor color;
        double opacity = 1;   // those of the element and its ancestors included
        uint16_t pattern = 0; // "fill-pattern"
    };

    SvgPaintStyle() = default;
    explicit SvgPaintStyle(const SvgElement& element);

    Paint fill, stroke;
    bool isEvenOdd = false;
    bool hasPen = true;     // false: the stroke's width is "0", whatever paints it
    double strokeWidth = 1; // before the transform
    int penWidth = 1;
    plat::UINT penStyle = 0;
    std::vector<double> dashes;
    double dashOffset = 0;

    bool HasOpacity() const { return !svg::IsZero(fill.opacity - 1); }
    double Reach() const; // how far beyond the outline the line can paint

    static Paint Solid(SvgColor color) { return {true, color}; }
};
