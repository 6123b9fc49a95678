// What the handles of drawing objects point at. They are counted: who made one holds a share of it, and every
// context that has it selected another.
#pragma once

#include "platform/ui/drawing/gdi.h"
#include "platform/ui/drawing/text.h"
#include "platform/ui/window/surface.h"

#include <QColor>
#include <QSharedData>
#include <algorithm>

namespace plat {

struct DrawingObject : QSharedData {
    bool isStock = false; // lives as long as the program
};

struct Pen : DrawingObject {
    Qt::PenStyle style = Qt::SolidLine;
    int width = 1;
    Qt::PenCapStyle cap = Qt::RoundCap;
    Qt::PenJoinStyle join = Qt::RoundJoin;
    COLORREF color = 0;
};

struct Brush : DrawingObject {
    enum Kind { None, Solid, Picture, TwoColors } kind = Solid;
    COLORREF color = 0;
    QImage pattern; // TwoColors: black takes the text colour, white the background colour
};

struct Font : DrawingObject {
    LOGFONT description;
};

struct Bitmap : DrawingObject {
    Bitmap(QImage image, SIZE units, int depth)
        : surface(std::make_shared<Surface>(std::move(image))), size(units), bits(depth) {}
    std::shared_ptr<Surface> surface;
    SIZE size;
    int bits;
};

template <class T>
using Share = QExplicitlySharedDataPointer<T>;

template <class T>
T* HandOut(T* object) {
    object->ref.ref();
    return object;
}

template <class T>
T* MakeStock(T* object) {
    object->isStock = true;
    return HandOut(object);
}

// A colour as Qt has it.
inline QColor ToQColor(COLORREF color) {
    return QColor(GetRValue(color), GetGValue(color), GetBValue(color));
}

// Coordinates far outside of every picture are brought near, so that sums of them stay in range.
inline int Near(int coordinate) {
    constexpr int far = 1 << 26;
    return std::clamp(coordinate, -far, far);
}
inline QRect ToBox(int left, int top, int right, int bottom) {
    const int x = Near(left), y = Near(top);
    return QRect(x, y, Near(right) - x, Near(bottom) - y);
}
inline QRect ToBox(const RECT& area) {
    return ToBox(area.left, area.top, area.right, area.bottom);
}

} // namespace plat
