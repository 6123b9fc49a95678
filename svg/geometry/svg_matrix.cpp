#include "svg/geometry/svg_matrix.h"

#include <numbers>

using svg::IsZero;

SvgMatrix SvgMatrix::Rotation(double radians, SvgPoint centre) {
    const double cosine = std::cos(radians), sine = std::sin(radians);
    SvgMatrix turn{cosine, -sine, sine, cosine};
    turn.translation = centre - turn.TransformPoint(centre);
    return turn;
}

SvgMatrix SvgMatrix::operator*(const SvgMatrix& first) const {
    return {m11 * first.m11 + m12 * first.m21,
            m11 * first.m12 + m12 * first.m22,
            m21 * first.m11 + m22 * first.m21,
            m21 * first.m12 + m22 * first.m22,
            TransformPoint(first.translation) + translation,
            {scale.x * first.scale.x, scale.y * first.scale.y}};
}

SvgMatrix SvgMatrix::Inverse() const {
    const double area = m11 * m22 - m12 * m21;
    if (area == 0) return *this;
    SvgMatrix back{m22 / area, -m12 / area, -m21 / area, m11 / area};
    back.translation = back.TransformPoint(translation) * -1;
    back.scale = {1 / scale.x, 1 / scale.y};
    return back;
}

bool SvgMatrix::IsIdentity() const {
    return IsZero(m11 - 1) && IsZero(m22 - 1) && !IsTurned();
}

std::optional<SvgMatrix::Parts> SvgMatrix::Decompose() const {
    if (!IsTurned()) {
        if (m11 > 0 && m22 > 0) return Parts{0, {m11, m22}};
        if (m11 < 0 && m22 < 0) return Parts{std::numbers::pi, {-m11, -m22}};
        return {};
    }
    const bool isTurnOnly =
        IsZero(m11 - m22) && IsZero(m21 + m12) && IsZero(std::hypot(m11, m21) / scale.x - 1);
    if (!isTurnOnly || !IsZero(scale.x - scale.y)) return {};
    return Parts{std::atan2(m21, m11), scale};
}
