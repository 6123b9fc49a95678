#include "svg/geometry/svg_path_flattener.h"

#include <utility>

void SvgPathFlattener::LineTo(SvgPoint p) {
    Segment(std::exchange(current_, p), p);
}

void SvgPathFlattener::QuadTo(SvgPoint control, SvgPoint end) {
    CurveTo((current_ + control * 2) * (1.0 / 3), (end + control * 2) * (1.0 / 3), end);
}

void SvgPathFlattener::CurveTo(SvgPoint first, SvgPoint second, SvgPoint end) {
    const SvgPoint from = current_;
    // A segment lies at most 0.75 * bend / (steps * steps) beside the curve.
    const double bend = std::max((from - first * 2 + second).Length(), (first - second * 2 + end).Length());
    const int steps = std::clamp(svg::Truncate(std::ceil(std::sqrt(7.5 * bend))), 1, 720);
    for (int i = 1; i < steps; ++i) {
        const double t = double(i) / steps, s = 1 - t;
        LineTo(from * (s * s * s) + first * (3 * s * s * t) + second * (3 * s * t * t) + end * (t * t * t));
    }
    LineTo(end);
}
