#pragma once

#include "svg/geometry/svg_point.h"

#include <optional>

// x' = m11 x + m12 y + translation.x, y' = m21 x + m22 y + translation.y. The linear part goes into the
// points of a shape; the translation moves the finished shape by whole pixels.
struct SvgMatrix {
    double m11 = 1, m12 = 0, m21 = 0, m22 = 1;
    SvgPoint translation;
    SvgPoint scale{1, 1}; // the product of the scalings that it was made of; strokes follow their mean

    static SvgMatrix Translation(SvgPoint by) { return {.translation = by}; }
    static SvgMatrix Scale(double x, double y) { return {.m11 = x, .m22 = y, .scale = {x, y}}; }
    static SvgMatrix Rotation(double radians, SvgPoint centre);

    bool operator==(const SvgMatrix&) const = default;
    SvgMatrix operator*(const SvgMatrix& first) const; // the right one acts on a point first
    SvgMatrix Inverse() const;                         // itself when nothing leads back
    SvgPoint TransformPoint(SvgPoint p) const { return {m11 * p.x + m12 * p.y, m21 * p.x + m22 * p.y}; }
    bool IsIdentity() const; // of the linear part
    bool IsTurned() const { return !svg::IsZero(m12) || !svg::IsZero(m21); }
    double LargestStretch() const { return std::max(std::hypot(m11, m21), std::hypot(m12, m22)); }

    // As a font can be: scaled, then turned. No value for skews and mirrors.
    struct Parts {
        double angle;
        SvgPoint scale;
    };
    std::optional<Parts> Decompose() const;
};
