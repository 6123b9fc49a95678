#pragma once

#include "svg/geometry/svg_matrix.h"

enum class SvgDirection { Horizontal, Vertical, Other };

// A number with its unit, as written.
struct SvgLength {
    enum class Unit { Unknown, Pixel, Percent, Centimetre, Millimetre, Inch, Point, Pica };

    double value = 0;
    Unit unit = Unit::Pixel;

    bool operator==(const SvgLength&) const = default;
    static SvgLength Parse(std::string_view text);
};

// What lengths mean at one place of a drawing.
struct SvgUnits {
    SvgPoint resolution{96, 96};
    SvgPoint viewScale{1, 1};    // of the nearest svg element
    SvgPoint patternScale{1, 1}; // for the children of a pattern
    SvgPoint whole;              // the nearest svg element in pixels: a hundred per cent

    bool operator==(const SvgUnits&) const = default;
    double ToPixels(SvgLength length, SvgDirection direction) const;
    double ToPixels(std::string_view text, SvgDirection direction) const;
    double ToPoints(std::string_view text, SvgDirection direction) const;
    SvgPoint ToDevicePoint(SvgPoint p) const;
    double MeanResolution() const { return (resolution.x + resolution.y) / 2; }

    // A screen or a view box that stretches widths and heights unequally does so behind a turn, not before
    // it.
    SvgMatrix Stretched(SvgMatrix matrix) const;
    SvgMatrix Unstretched(SvgMatrix matrix) const;

    // Of a view box that is shown in that size; it only scales.
    SvgPoint ScaleOfViewBox(std::string_view viewBox, SvgPoint size) const;
    // Items that are unknown or change next to nothing are passed over; a fault ends the list.
    SvgMatrix ParseTransform(std::string_view text) const;

private:
    double WidthToHeight() const; // of what is as wide as high
};
