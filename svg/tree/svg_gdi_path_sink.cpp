#include "svg/tree/svg_gdi_path_sink.h"

namespace {

// Each point goes to its nearest pixel, or part of one.
class SvgGdiPathSink : public SvgPathSink {
public:
    SvgGdiPathSink(plat::HDC dc, plat::POINT offset, int parts) : dc_(dc), offset_(offset), parts_(parts) {}

    void MoveTo(SvgPoint p) override {
        current_ = start_ = p;
        plat::MoveToEx(dc_, PixelOf(p).x, PixelOf(p).y);
    }
    void LineTo(SvgPoint p) override {
        current_ = p;
        plat::LineTo(dc_, PixelOf(p).x, PixelOf(p).y);
    }
    void QuadTo(SvgPoint control, SvgPoint end) override {
        CurveTo((current_ + control * 2) * (1.0 / 3), (end + control * 2) * (1.0 / 3), end);
    }
    void CurveTo(SvgPoint first, SvgPoint second, SvgPoint end) override {
        current_ = end;
        plat::PolyBezierTo(dc_, {PixelOf(first), PixelOf(second), PixelOf(end)});
    }
    void Close() override {
        current_ = start_;
        plat::CloseFigure(dc_);
    }

private:
    plat::POINT PixelOf(SvgPoint p) const {
        return {svg::Round(p.x * parts_) + offset_.x, svg::Round(p.y * parts_) + offset_.y};
    }

    plat::HDC dc_;
    plat::POINT offset_;
    int parts_;
    SvgPoint start_, current_;
};

void TraceArea(plat::HDC dc, const SvgArea& area) {
    plat::SetPolyFillMode(dc, area.IsEvenOdd() ? plat::ALTERNATE : plat::WINDING);
    plat::BeginPath(dc);
    for (const SvgArea::Polygon& polygon : area.Polygons()) {
        if (polygon.empty()) continue;
        plat::MoveToEx(dc, svg::Round(polygon[0].x), svg::Round(polygon[0].y));
        for (const SvgPoint p : polygon) plat::LineTo(dc, svg::Round(p.x), svg::Round(p.y));
        plat::CloseFigure(dc);
    }
    plat::EndPath(dc);
}

} // namespace

void TracePath(plat::HDC dc, const SvgPath& path, plat::POINT offset, int parts) {
    SvgGdiPathSink sink(dc, offset, parts);
    plat::BeginPath(dc);
    path.Replay(sink);
    plat::EndPath(dc);
}

plat::RECT VisibleRect(plat::HDC dc) {
    plat::RECT visible;
    plat::GetClipBox(dc, visible);
    return visible;
}

plat::OwnedRegion RegionOf(std::vector<SvgArea> areas, const plat::RECT& visible, plat::POINT offset) {
    const plat::OwnedDc scratch(plat::CreateCompatibleDC(nullptr));
    plat::IntersectClipRect(scratch, 0, 0, 0, 0);
    plat::SetViewportOrg(scratch, offset);
    for (SvgArea& area : areas) {
        area.CutTo(visible);
        TraceArea(scratch, area);
        plat::SelectClipPath(scratch, plat::RegionMix::Union);
    }
    plat::OwnedRegion region(plat::CreateRectRgn(0, 0, 0, 0));
    plat::GetClipRgn(scratch, region);
    return region;
}

void NarrowClip(plat::HDC dc, plat::HRGN region) {
    const plat::OwnedRegion clip(plat::CreateRectRgn(0, 0, 0, 0));
    if (!plat::GetClipRgn(dc, clip)) return plat::SelectClipRgn(dc, region);
    plat::CombineRgn(clip, clip, region, plat::RegionMix::And);
    plat::SelectClipRgn(dc, clip);
}
