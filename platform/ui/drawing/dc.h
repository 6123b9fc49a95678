// A drawing context: what is selected into it, and the way to the painter of what it draws on.
#pragma once

#include "platform/ui/drawing/drawing_objects.h"

#include <QPainterPath>
#include <optional>
#include <span>

namespace plat {

struct DcState {
    Share<Pen> pen{GetStockObject(StockPen::Black)};
    Share<Brush> brush{GetStockObject(StockBrush::White)};
    Share<Font> font{GetMessageFont()};
    COLORREF textColor = RGB(0, 0, 0), backColor = RGB(255, 255, 255);
    int backMode = OPAQUE, stretchMode = COLORONCOLOR, fillMode = ALTERNATE;
    UINT textAlign = TA_LEFT | TA_TOP;
    POINT origin, position;
    XFORM world;
    std::optional<QRegion> clip; // in pixels of the context; the origin does not move it
};

struct Dc {
    explicit Dc(DrawArea target); // without a surface it only measures
    explicit Dc(QPainter& painter);
    ~Dc();
    Dc(const Dc&) = delete;
    Dc& operator=(const Dc&) = delete;

    // The painter, ready for the context's own coordinates; null: nothing to draw on.
    QPainter* Begin(QPainter::CompositionMode mode = QPainter::CompositionMode_SourceOver);
    void Fill(std::span<const QRect> boxes, const Brush& brush);
    void Fill(const QRegion& area, const Brush& brush);
    void Fill(std::span<const QRect> boxes, COLORREF color);
    QBrush ToQBrush(const Brush& brush) const;

    // Shapes that are exact pixels on a picture are curves and strokes elsewhere.
    bool IsPicture() const { return area.surface != nullptr; }
    double Ratio() const; // pixels of the picture to one unit

    void SetTarget(DrawArea target);
    QRegion WholeArea() const; // in pixels of the context, without the selected clip
    void SetClip(std::optional<QRegion> clip);
    QRect VisibleBox() const; // in the context's coordinates
    POINT ToPixels(POINT p) const { return {Near(p.x) + state.origin.x, Near(p.y) + state.origin.y}; }

    DcState state;
    std::vector<DcState> saved;
    DrawArea area;
    Share<Bitmap> bitmap; // of a memory context
    double ratio = 1;     // of compatible bitmaps
    bool isStale = true;  // the painter does not know the state

    std::optional<QPainterPath> path;
    bool isPathOpen = false; // shapes go into the path

private:
    void PrepareForeign();

    const uint64_t user_ = Surface::NewUser();
    QPainter* foreign_ = nullptr;
};

} // namespace plat
