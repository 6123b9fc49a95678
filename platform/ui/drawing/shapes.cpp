// Lines, rectangles, ellipses and single pixels.
#include "platform/ui/drawing/region.h"
#include "platform/ui/drawing/strokes.h"

#include <algorithm>
#include <utility>

namespace plat {

namespace {

// An outline runs through the middle of the outermost pixels.
QPainterPath RoundedPath(const QRect& box, int ellipseWidth, int ellipseHeight, bool hasLine) {
    QPainterPath path;
    const QRectF sides(box.topLeft(), hasLine ? box.size() - QSize(1, 1) : box.size());
    path.addRoundedRect(sides, std::min(ellipseWidth, box.width()) / 2.0,
                        std::min(ellipseHeight, box.height()) / 2.0);
    return path;
}

void DrawRounded(Dc& dc, const QRect& box, int ellipseWidth, int ellipseHeight) {
    if (box.isEmpty()) return;
    const bool hasLine = dc.state.pen->style != Qt::NoPen;
    const bool isExact = dc.IsPicture() && (!hasLine || IsThin(*dc.state.pen));
    if (dc.isPathOpen || !isExact) {
        const QPainterPath path = RoundedPath(box, ellipseWidth, ellipseHeight, hasLine);
        if (dc.isPathOpen) {
            dc.path->addPath(path);
        } else {
            FillShape(dc, path);
            StrokeLines(dc, path);
        }
        return;
    }
    const QRegion area = RoundedArea(box, ellipseWidth, ellipseHeight);
    dc.Fill(hasLine ? area - OutlineOf(area) : area, *dc.state.brush);
    if (hasLine) ThinStroke(dc).Outline(area);
}

QPainterPath PathThrough(const std::vector<POINT>& points) {
    QPainterPath path;
    for (size_t i = 0; i < points.size(); ++i) {
        const QPointF point(Near(points[i].x), Near(points[i].y));
        i ? path.lineTo(point) : path.moveTo(point);
    }
    return path;
}

} // namespace

void MoveToEx(HDC dc, int x, int y, POINT* old) {
    if (old) *old = dc->state.position;
    dc->state.position = {Near(x), Near(y)};
    if (dc->isPathOpen) dc->path->moveTo(dc->state.position.x, dc->state.position.y);
}

void LineTo(HDC dc, int x, int y) {
    const POINT from = std::exchange(dc->state.position, POINT{Near(x), Near(y)});
    if (dc->isPathOpen) {
        if (!dc->path->elementCount()) dc->path->moveTo(from.x, from.y);
        dc->path->lineTo(dc->state.position.x, dc->state.position.y);
    } else {
        StrokeLines(*dc, PathThrough({from, dc->state.position}));
    }
}

void Polyline(HDC dc, const std::vector<POINT>& points) {
    const QPainterPath path = PathThrough(points);
    dc->isPathOpen ? dc->path->addPath(path) : StrokeLines(*dc, path);
}

void Polygon(HDC dc, const std::vector<POINT>& points) {
    if (points.size() < 2) return;
    QPainterPath path = PathThrough(points);
    path.closeSubpath();
    path.setFillRule(dc->state.fillMode == WINDING ? Qt::WindingFill : Qt::OddEvenFill);
    if (dc->isPathOpen) {
        dc->path->addPath(path);
    } else {
        FillShape(*dc, path);
        StrokeLines(*dc, path);
    }
}

void Rectangle(HDC dc, int left, int top, int right, int bottom) {
    DrawRounded(*dc, ToBox(left, top, right, bottom).normalized(), 0, 0);
}

void RoundRect(HDC dc, int left, int top, int right, int bottom, int width, int height) {
    DrawRounded(*dc, ToBox(left, top, right, bottom).normalized(), std::abs(Near(width)),
                std::abs(Near(height)));
}

void Ellipse(HDC dc, int left, int top, int right, int bottom) {
    const QRect box = ToBox(left, top, right, bottom).normalized();
    DrawRounded(*dc, box, box.width(), box.height());
}

void FillRect(HDC dc, const RECT& area, HBRUSH brush) {
    if (brush) dc->Fill(QRegion(ToBox(area)), *brush);
}

void FrameRect(HDC dc, const RECT& area, HBRUSH brush) {
    if (brush) dc->Fill(OutlineOf(ToBox(area)), *brush);
}

void InvertRect(HDC dc, const RECT& area) {
    if (QPainter* painter = dc->Begin(QPainter::RasterOp_SourceXorDestination)) {
        painter->fillRect(ToBox(area), Qt::white);
    }
}

void SetPixel(HDC dc, int x, int y, COLORREF color) {
    const QRect pixel(Near(x), Near(y), 1, 1);
    dc->Fill(std::span(&pixel, 1), color);
}

COLORREF GetPixel(HDC dc, int x, int y) {
    if (!dc->IsPicture()) return CLR_INVALID;
    const QPoint place(Near(x) + dc->state.origin.x, Near(y) + dc->state.origin.y);
    const QPoint pixel = (QPointF(place + dc->area.origin) * dc->Ratio()).toPoint();
    const QImage& image = dc->area.surface->Image();
    if (!dc->WholeArea().contains(place) || !image.valid(pixel)) return CLR_INVALID;
    const QRgb color = image.pixel(pixel);
    return RGB(qRed(color), qGreen(color), qBlue(color));
}

} // namespace plat
