// Lines one pixel thick, pixel by pixel, with the gaps of dashed and dotted pens.
#pragma once

#include "platform/ui/drawing/dc.h"

namespace plat {

// Collects the pixels of lines that belong together and draws them when it goes.
class ThinStroke {
public:
    explicit ThinStroke(Dc& dc);
    ~ThinStroke();
    ThinStroke(const ThinStroke&) = delete;
    ThinStroke& operator=(const ThinStroke&) = delete;

    void Line(POINT from, POINT to); // without its last point
    void Pixel(int x, int y);
    void Outline(const QRegion& shape); // of a convex shape, clockwise

private:
    void Add(const QRect& box, int step);

    Dc& dc_;
    const QRect visible_;
    std::vector<QRect> marks_, gaps_;
    int step_ = 0; // along all lines
};

bool IsThin(const Pen& pen);

// With a pen of any width, on anything. Open ends leave out their last point when they are thin.
void StrokeLines(Dc& dc, const QPainterPath& path);
void FillShape(Dc& dc, const QPainterPath& path); // with the selected brush

} // namespace plat
