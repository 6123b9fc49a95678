// Arithmetic of rectangles that those who paint share.
#pragma once

#include "platform/base/types.h"

constexpr plat::RECT Inset(const plat::RECT& area, int left, int top, int right, int bottom) {
    return {area.left + left, area.top + top, area.right - right, area.bottom - bottom};
}

constexpr plat::RECT Inset(const plat::RECT& area, int by) {
    return Inset(area, by, by, by, by);
}

constexpr bool Overlap(const plat::RECT& a, const plat::RECT& b) {
    return a.left < b.right && b.left < a.right && a.top < b.bottom && b.top < a.bottom;
}

constexpr plat::RECT Common(const plat::RECT& a, const plat::RECT& b) { // empty: they have nothing in common
    return {a.left > b.left ? a.left : b.left, a.top > b.top ? a.top : b.top,
            a.right < b.right ? a.right : b.right, a.bottom < b.bottom ? a.bottom : b.bottom};
}

constexpr bool Covers(const plat::RECT& outer, const plat::RECT& inner) {
    return outer.left <= inner.left && outer.top <= inner.top && outer.right >= inner.right &&
           outer.bottom >= inner.bottom;
}
