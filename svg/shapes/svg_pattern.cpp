#include "svg/shapes/svg_pattern.h"

namespace {

// Where the row of tiles that has one at the start reaches the edge.
int StartBefore(int edge, int start, int step) {
    const int64_t missing = std::max<int64_t>(int64_t(start) - edge, 0);
    return static_cast<int>(start - (missing + step - 1) / step * step);
}

} // namespace

SvgUnits SvgPattern::UnitsOfChildren(const SvgRenderer&) const {
    SvgUnits units = Units();
    units.patternScale = units.ScaleOfViewBox(Attribute(Code::ViewBox), PointAt(Code::Width, Code::Height));
    return units;
}

// Then one tile on white stands for all.
bool SvgPattern::HasSimpleContent(SvgRenderer& renderer) {
    bool isSimple = true;
    ForEachChild(renderer, [&](const SvgElement& child) {
        isSimple &= svg::IsZero(child.GetGroupOpacity() * child.GetOpacity(Code::FillOpacity) - 1);
        for (const Code code : {Code::Fill, Code::Stroke, Code::Mask})
            isSimple &= !renderer.FindReferencedElement(child.GetPaintReference(code));
    });
    return isSimple;
}

void SvgPattern::Paint(SvgRenderer& renderer, const Job& job) {
    const SvgRenderer::Visit visit(renderer, *this);
    const plat::POINT size = svg::Round(PointAt(Code::Width, Code::Height));
    if (!visit || size.x < 1 || size.y < 1) return;
    const SvgBox box = job.shape.Bounds();
    const bool isFixed = Attribute(Code::PatternUnits) == "userSpaceOnUse";
    Grid grid{svg::Truncate(isFixed ? job.shape.GetTotalTransform().translation : SvgPoint{box.x, box.y}),
              {size.x, size.y}};
    if (isFixed) // a shape can also lie left of that place, or above it
        grid.start = {StartBefore(job.area.left, grid.start.x, size.x),
                      StartBefore(job.area.top, grid.start.y, size.y)};
    const plat::RECT area =
        svg::IntersectRects(job.area, {grid.start.x, grid.start.y, job.area.right, job.area.bottom});
    if (area.IsEmpty()) return;

    const bool isSimple = !job.shape.Style().HasOpacity() && HasSimpleContent(renderer);
    const SvgPixelBuffer tiles = isSimple ? SvgPixelBuffer(area, {SvgColor::white})
                                          : SvgPixelBuffer::CaptureFromDC(job.target.Dc(), area);
    const bool isSmall =
        int64_t(size.x) * size.y <= int64_t(area.Width()) * area.Height() && std::max(size.x, size.y) <= 4096;
    isSimple&& isSmall ? CopyTiles(renderer, tiles, area, grid) : DrawTiles(renderer, tiles, area, grid);

    for (int y = area.top; y < area.bottom; ++y) {
        const auto row = job.target.Row(y).last(area.Width()),
                   coverage = job.coverage.Row(y).last(area.Width());
        const auto source = tiles.Row(y);
        for (size_t x = 0; x < row.size(); ++x) row[x] = BlendPixels(row[x], source[x], coverage[x] & 0xFF);
    }
}

void SvgPattern::DrawTile(SvgRenderer& renderer, plat::HDC dc, plat::POINT place) {
    const plat::DcScope moved(dc);
    const plat::POINT origin = plat::GetViewportOrg(dc);
    plat::SetViewportOrg(dc, {origin.x + place.x, origin.y + place.y});
    ForEachChild(renderer, [&](SvgElement& child) { child.Render(renderer, dc); });
}

void SvgPattern::DrawTiles(SvgRenderer& renderer, const SvgPixelBuffer& target, const plat::RECT& area,
                           const Grid& grid) {
    const auto first = [](int edge, int start, int step) { return edge - (edge - start) % step; };
    for (int y = first(area.top, grid.start.y, grid.tile.cy); y < area.bottom; y += grid.tile.cy) {
        for (int x = first(area.left, grid.start.x, grid.tile.cx); x < area.right; x += grid.tile.cx) {
            if (!renderer.pass.TakeCopy()) return;
            DrawTile(renderer, target.Dc(), {x, y});
        }
    }
}

void SvgPattern::CopyTiles(SvgRenderer& renderer, const SvgPixelBuffer& target, const plat::RECT& area,
                           const Grid& grid) {
    const SvgPixelBuffer tile({0, 0, grid.tile.cx, grid.tile.cy}, {SvgColor::white});
    DrawTile(renderer, tile.Dc(), {});
    for (int y = area.top; y < area.bottom; ++y) {
        const std::span<uint32_t> source = tile.Row((y - grid.start.y) % grid.tile.cy);
        size_t column = static_cast<size_t>((area.left - grid.start.x) % grid.tile.cx);
        for (uint32_t& pixel : target.Row(y)) {
            pixel = source[column];
            if (++column == source.size()) column = 0;
        }
    }
}
