#include "svg/geometry/svg_area.h"

#include "svg/geometry/svg_path_flattener.h"

namespace {

class PolygonCollector : public SvgPathFlattener {
public:
    PolygonCollector(std::vector<SvgArea::Polygon>& polygons, plat::POINT offset)
        : polygons_(polygons), offset_(svg::PointOf(offset)) {}

    void MoveTo(SvgPoint p) override {
        polygons_.push_back({AsDrawn(p)});
        SvgPathFlattener::MoveTo(p);
    }

private:
    void Segment(SvgPoint, SvgPoint to) override { polygons_.back().push_back(AsDrawn(to)); }
    SvgPoint AsDrawn(SvgPoint p) const { return svg::PointOf(svg::Round(p)) + offset_; }

    std::vector<SvgArea::Polygon>& polygons_;
    SvgPoint offset_;
};

// The part in which `normal` times the point reaches `least`.
SvgArea::Polygon CutAtLine(const SvgArea::Polygon& polygon, SvgPoint normal, double least) {
    SvgArea::Polygon kept;
    for (size_t i = 0; i < polygon.size(); ++i) {
        const SvgPoint from = polygon[i], to = polygon[(i + 1) % polygon.size()];
        const double a = from.Dot(normal) - least, b = to.Dot(normal) - least;
        if (a >= 0) kept.push_back(from);
        if ((a >= 0) != (b >= 0)) kept.push_back(from + (to - from) * (a / (a - b)));
    }
    return kept;
}

} // namespace

SvgArea::SvgArea(const SvgPath& path, plat::POINT offset, bool isEvenOdd) : isEvenOdd_(isEvenOdd) {
    PolygonCollector collector(polygons_, offset);
    path.Replay(collector);
}

bool SvgArea::Contains(SvgPoint p) const {
    int winding = 0;
    for (const Polygon& polygon : polygons_) {
        for (size_t i = 0; i < polygon.size(); ++i) {
            const SvgPoint from = polygon[i], to = polygon[(i + 1) % polygon.size()];
            if ((from.y <= p.y) == (to.y <= p.y)) continue;
            if (from.x + (to.x - from.x) * (p.y - from.y) / (to.y - from.y) > p.x)
                winding += from.y < to.y ? 1 : -1;
        }
    }
    return isEvenOdd_ ? winding % 2 != 0 : winding != 0;
}

void SvgArea::CutTo(const plat::RECT& box) {
    for (Polygon& polygon : polygons_) {
        polygon = CutAtLine(CutAtLine(polygon, {1, 0}, box.left), {-1, 0}, -box.right);
        polygon = CutAtLine(CutAtLine(polygon, {0, 1}, box.top), {0, -1}, -box.bottom);
    }
}
