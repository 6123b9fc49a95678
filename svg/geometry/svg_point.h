// Points and boxes in pixels of the device, and their way to whole numbers.
#pragma once

#include "platform/base/types.h"

#include <algorithm>
#include <cmath>

struct SvgPoint {
    double x = 0, y = 0;

    bool operator==(const SvgPoint&) const = default;
    SvgPoint operator+(SvgPoint other) const { return {x + other.x, y + other.y}; }
    SvgPoint operator-(SvgPoint other) const { return {x - other.x, y - other.y}; }
    SvgPoint operator*(double factor) const { return {x * factor, y * factor}; }
    double Dot(SvgPoint other) const { return x * other.x + y * other.y; }
    double Length() const { return std::hypot(x, y); }
};

struct SvgBox {
    double x = 0, y = 0, width = 0, height = 0;

    bool operator==(const SvgBox&) const = default;
    SvgBox MovedBy(SvgPoint offset) const { return {x + offset.x, y + offset.y, width, height}; }
    SvgBox GrownBy(double margin) const {
        return {x - margin, y - margin, width + 2 * margin, height + 2 * margin};
    }
    SvgBox UnitedWith(const SvgBox& other) const {
        const double left = std::min(x, other.x), top = std::min(y, other.y);
        return {left, top, std::max(x + width, other.x + other.width) - left,
                std::max(y + height, other.y + other.height) - top};
    }
    bool Contains(SvgPoint p) const { return p.x >= x && p.x < x + width && p.y >= y && p.y < y + height; }
};

namespace svg {

inline bool IsZero(double value) {
    return std::abs(value) <= 0.00001;
}

// What lies far outside of every picture stays there, but near enough for sums; no number counts as 0.
inline int Truncate(double value) {
    constexpr double far = 1 << 24;
    return std::isnan(value) ? 0 : static_cast<int>(std::clamp(value, -far, far));
}
inline int Round(double value) {
    return Truncate(value + (value < 0 ? -0.5 : 0.5));
}
inline plat::POINT Round(SvgPoint p) {
    return {Round(p.x), Round(p.y)};
}
inline plat::POINT Truncate(SvgPoint p) {
    return {Truncate(p.x), Truncate(p.y)};
}
inline SvgPoint PointOf(plat::POINT p) {
    return {double(p.x), double(p.y)};
}

// Every pixel that the box touches.
inline plat::RECT PixelsOf(const SvgBox& box) {
    return {Truncate(std::floor(box.x)), Truncate(std::floor(box.y)), Truncate(std::ceil(box.x + box.width)),
            Truncate(std::ceil(box.y + box.height))};
}
inline plat::RECT IntersectRects(const plat::RECT& a, const plat::RECT& b) {
    return {std::max(a.left, b.left), std::max(a.top, b.top), std::min(a.right, b.right),
            std::min(a.bottom, b.bottom)};
}
inline plat::RECT UniteRects(const plat::RECT& a, const plat::RECT& b) {
    return {std::min(a.left, b.left), std::min(a.top, b.top), std::max(a.right, b.right),
            std::max(a.bottom, b.bottom)};
}

} // namespace svg
