#include "designer/formdesign/surface/handle_tracker.h"

#include <algorithm>

namespace {

// Which edge a handle holds: -1 the near one, 1 the far one.
constexpr struct {
    int x, y;
    Qt::CursorShape cursor;
} handlePlaces[] = {{-1, -1, Qt::SizeFDiagCursor}, {1, -1, Qt::SizeBDiagCursor}, {1, 1, Qt::SizeFDiagCursor},
                    {-1, 1, Qt::SizeBDiagCursor},  {0, -1, Qt::SizeVerCursor},   {1, 0, Qt::SizeHorCursor},
                    {0, 1, Qt::SizeVerCursor},     {-1, 0, Qt::SizeHorCursor},   {0, 0, Qt::SizeAllCursor}};

struct Span {
    int near, far;
};

struct Axis {
    int origin, step;

    int Snapped(int place) const { return step > 0 ? place - (place - origin) % step : place; }

    Span Resized(Span span, int edge, int distance, bool mayInvert) const {
        const int least = (step > 0 ? step : handleSize) - 1;
        if (edge < 0) span.near = std::min(Snapped(span.near + distance), span.far - least);
        if (edge > 0) span.far = Snapped(span.far + distance) - (step > 0);
        if (edge > 0 && !mayInvert) span.far = std::max(span.far, span.near + least);
        return span;
    }
};

} // namespace

std::vector<std::pair<Handle, QRect>> HandlesOf(const QRect& rect, int mask) {
    constexpr int smallest = 4;
    const int size = std::clamp(std::min(rect.width(), rect.height()) / 2, smallest, handleSize);
    std::vector<std::pair<Handle, QRect>> handles;
    for (int each = 0; each < int(Handle::Body); each++) {
        const QPoint offset((rect.width() - size) * (handlePlaces[each].x + 1) / 2,
                            (rect.height() - size) * (handlePlaces[each].y + 1) / 2);
        if (mask & 1 << each)
            handles.emplace_back(Handle(each), QRect(rect.topLeft() + offset, QSize(size, size)));
    }
    return handles;
}

Handle HitTest(const QRect& rect, int mask, QPoint point) {
    if (!rect.adjusted(-handleSize, -handleSize, handleSize, handleSize).contains(point)) return Handle::None;
    for (const auto& [handle, area] : HandlesOf(rect, mask))
        if (area.contains(point)) return handle;
    return rect.contains(point) ? Handle::Body : Handle::None;
}

Qt::CursorShape CursorOf(Handle handle) {
    return handle == Handle::None ? Qt::ArrowCursor : handlePlaces[int(handle)].cursor;
}

QPoint SnapGrid::Snapped(QPoint point) const {
    return {Axis{origin.x(), step.width()}.Snapped(point.x()),
            Axis{origin.y(), step.height()}.Snapped(point.y())};
}

CHandleTracker::CHandleTracker(std::vector<QRect> rects, Handle handle, QPoint start, SnapGrid grid)
    : rects_(std::move(rects)), first_(rects_.front()), handle_(handle), start_(start), grid_(grid) {
    for (const QRect& each : rects_) first_ |= each;
    rect_ = first_;
}

CHandleTracker CHandleTracker::Band(QPoint start, SnapGrid grid, bool mayInvert) {
    CHandleTracker band({QRect(grid.Snapped(start), start)}, Handle::BottomRight, start, grid);
    band.mayInvert_ = mayInvert;
    return band;
}

void CHandleTracker::Follow(QPoint point) {
    constexpr int tremble = 2;
    const QPoint distance = point - start_;
    hasMoved_ |= distance.manhattanLength() > tremble;
    if (!hasMoved_) return;
    if (handle_ == Handle::Body)
        rect_.moveTopLeft(grid_.Snapped(first_.topLeft() + distance));
    else
        Resize(distance);
}

void CHandleTracker::Resize(QPoint distance) {
    const auto& edges = handlePlaces[int(handle_)];
    const Axis across{grid_.origin.x(), grid_.step.width()}, down{grid_.origin.y(), grid_.step.height()};
    const Span x = across.Resized({first_.left(), first_.right()}, edges.x, distance.x(), mayInvert_);
    const Span y = down.Resized({first_.top(), first_.bottom()}, edges.y, distance.y(), mayInvert_);
    rect_.setCoords(x.near, y.near, x.far, y.far);
}

std::vector<QRect> CHandleTracker::Outlines() const {
    if (handle_ != Handle::Body) return {Rect()};
    std::vector<QRect> outlines = rects_;
    for (QRect& each : outlines) each.translate(rect_.topLeft() - first_.topLeft());
    return outlines;
}
