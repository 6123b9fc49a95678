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
    for (int i = 1; i < steps_; ++i) {
        const double t = double(i) / steps_, s = 1 - t;
        LineTo(from * (s * s * s) + first * (3 * s * s * t) + second * (3 * s * t * t) + end * (t * t * t));
    }
    LineTo(end);
}
