// The handles of a rectangle, and rectangles that follow the mouse. A rectangle's right and bottom belong to
// it.
#pragma once

#include <QRect>
#include <vector>

enum class Handle { None = -1, TopLeft, TopRight, BottomRight, BottomLeft, Top, Right, Bottom, Left, Body };

namespace HandleMask { // bit n stands for handle n
constexpr int all = 255, corners = 15, farSides = 100;
}

constexpr int handleSize = 8;

inline bool Resizes(Handle handle) {
    return handle != Handle::None && handle != Handle::Body;
}
std::vector<std::pair<Handle, QRect>> HandlesOf(const QRect& rect, int mask); // they lie inside it
Handle HitTest(const QRect& rect, int mask, QPoint point);
Qt::CursorShape CursorOf(Handle handle);

struct SnapGrid {
    QPoint origin;
    QSize step{0, 0}; // empty: nothing snaps

    QPoint Snapped(QPoint point) const; // to the lines on the origin's side
};

class CHandleTracker {
public:
    // Only Body takes several rectangles.
    CHandleTracker(std::vector<QRect> rects, Handle handle, QPoint start, SnapGrid grid);
    static CHandleTracker Band(QPoint start, SnapGrid grid, bool mayInvert);

    void Follow(QPoint point); // a hand that only trembles moves nothing
    bool HasMoved() const { return hasMoved_; }

    QRect Rect() const { return rect_.normalized(); } // around all
    std::vector<QRect> Outlines() const;

private:
    void Resize(QPoint distance);

    std::vector<QRect> rects_;
    QRect first_, rect_;
    Handle handle_;
    QPoint start_;
    SnapGrid grid_;
    bool mayInvert_ = false, hasMoved_ = false;
};
