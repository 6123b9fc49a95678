#pragma once

#include "svg/geometry/svg_path.h"

// What a path encloses, as polygons: for hit tests and clips.
class SvgArea {
public:
    using Polygon = std::vector<SvgPoint>;

    SvgArea(const SvgPath& path, plat::POINT offset, bool isEvenOdd);

    bool Contains(SvgPoint p) const;
    // The same within the box, and without a point outside of it: a region costs by its height.
    void CutTo(const plat::RECT& box);

    const std::vector<Polygon>& Polygons() const { return polygons_; }
    bool IsEvenOdd() const { return isEvenOdd_; }

private:
    std::vector<Polygon> polygons_;
    bool isEvenOdd_;
};
