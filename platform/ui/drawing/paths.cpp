// Outlines that are collected first and then filled, stroked or taken as a clip.
#include "platform/ui/drawing/region.h"
#include "platform/ui/drawing/strokes.h"

#include <utility>

namespace plat {

namespace {

QPainterPath TakePath(Dc& dc) {
    dc.isPathOpen = false;
    QPainterPath path = std::exchange(dc.path, std::nullopt).value_or(QPainterPath());
    path.setFillRule(dc.state.fillMode == WINDING ? Qt::WindingFill : Qt::OddEvenFill);
    return path;
}

} // namespace

void BeginPath(HDC dc) {
    dc->path.emplace();
    dc->isPathOpen = true;
}

void EndPath(HDC dc) {
    dc->isPathOpen = false;
}

void CloseFigure(HDC dc) {
    if (!dc->isPathOpen || !dc->path->elementCount()) return;
    dc->path->closeSubpath();
    const QPointF start = dc->path->currentPosition();
    dc->state.position = {qRound(start.x()), qRound(start.y())};
}

void PolyBezierTo(HDC dc, const std::vector<POINT>& points) {
    const auto at = [&points](size_t i) { return QPointF(Near(points[i].x), Near(points[i].y)); };
    QPainterPath alone;
    QPainterPath& path = dc->isPathOpen ? *dc->path : alone;
    if (!path.elementCount()) path.moveTo(dc->state.position.x, dc->state.position.y);
    for (size_t i = 0; i + 2 < points.size(); i += 3) path.cubicTo(at(i), at(i + 1), at(i + 2));
    const QPointF end = path.currentPosition();
    dc->state.position = {qRound(end.x()), qRound(end.y())};
    if (!dc->isPathOpen) StrokeLines(*dc, alone);
}

void FillPath(HDC dc) {
    FillShape(*dc, TakePath(*dc));
}

void StrokePath(HDC dc) {
    StrokeLines(*dc, TakePath(*dc));
}

void StrokeAndFillPath(HDC dc) {
    const QPainterPath path = TakePath(*dc);
    FillShape(*dc, path);
    StrokeLines(*dc, path);
}

void SelectClipPath(HDC dc, RegionMix how) {
    const QPainterPath path = TakePath(*dc);
    const QPolygon outline = path.toFillPolygon().toPolygon();
    const QRegion area = QRegion(outline, path.fillRule()).translated(dc->state.origin.x, dc->state.origin.y);
    if (how == RegionMix::Copy) {
        dc->SetClip(area);
    } else {
        dc->SetClip(MixRegions(dc->state.clip.value_or(dc->WholeArea()), area, how));
    }
}

} // namespace plat
