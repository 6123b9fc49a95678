// Three-dimensional edges, the focus frame, and the small pictures of controls.
#include "platform/ui/drawing/region.h"
#include "platform/ui/drawing/strokes.h"
#include "platform/ui/services/system.h"

#include <algorithm>

namespace plat {

namespace {

struct Ring {
    UINT edge, beside; // this part of an edge, when that other part is there too (0: always)
    int upperLeft, lowerRight, softUpperLeft;
};

// The first that fits. The light inside a raised edge is duller than the line around it.
constexpr Ring outerRings[] = {
    {BDR_RAISEDOUTER, 0, COLOR_BTNHIGHLIGHT, COLOR_3DDKSHADOW, COLOR_BTNHIGHLIGHT},
    {BDR_SUNKENOUTER, 0, COLOR_BTNSHADOW, COLOR_BTNHIGHLIGHT, COLOR_3DDKSHADOW},
};
constexpr Ring innerRings[] = {
    {BDR_RAISEDINNER, BDR_RAISEDOUTER, COLOR_3DLIGHT, COLOR_BTNSHADOW, COLOR_3DLIGHT},
    {BDR_RAISEDINNER, 0, COLOR_BTNHIGHLIGHT, COLOR_BTNSHADOW, COLOR_BTNHIGHLIGHT},
    {BDR_SUNKENINNER, 0, COLOR_3DDKSHADOW, COLOR_3DLIGHT, COLOR_BTNSHADOW},
};

void DrawSides(Dc& dc, const QRect& box, UINT sides, int upperLeft, int lowerRight) {
    if (box.isEmpty()) return;
    std::vector<QRect> light, dark;
    if (sides & BF_TOP) light.emplace_back(box.left(), box.top(), box.width(), 1);
    if (sides & BF_LEFT) light.emplace_back(box.left(), box.top(), 1, box.height());
    if (sides & BF_BOTTOM) dark.emplace_back(box.left(), box.bottom(), box.width(), 1);
    if (sides & BF_RIGHT) dark.emplace_back(box.right(), box.top(), 1, box.height());
    dc.Fill(light, GetSysColor(upperLeft));
    dc.Fill(dark, GetSysColor(lowerRight));
}

QRect Inside(const QRect& box, UINT sides) {
    return box.adjusted(sides & BF_LEFT ? 1 : 0, sides & BF_TOP ? 1 : 0, sides & BF_RIGHT ? -1 : 0,
                        sides & BF_BOTTOM ? -1 : 0);
}

// Returns what lies inside.
QRect DrawRing(Dc& dc, const QRect& box, std::span<const Ring> rings, int plainColor, UINT edge, UINT flags) {
    for (const Ring& ring : rings) {
        if (!(edge & ring.edge) || (ring.beside && !(edge & ring.beside))) continue;
        if (flags & (BF_FLAT | BF_MONO)) {
            DrawSides(dc, box, flags, plainColor, plainColor);
        } else {
            DrawSides(dc, box, flags, flags & BF_SOFT ? ring.softUpperLeft : ring.upperLeft, ring.lowerRight);
        }
        return Inside(box, flags);
    }
    return box;
}

void DrawArrow(Dc& dc, const QRect& box, FrameControl kind, COLORREF color) {
    const int size = std::max(1, std::min(box.width(), box.height()) / 4);
    const bool isUpright = kind != FrameControl::ScrollLeft && kind != FrameControl::ScrollRight;
    const bool growsForward = kind == FrameControl::ScrollUp || kind == FrameControl::ScrollLeft;
    const QPoint middle = box.center();
    std::vector<QRect> rows;
    for (int i = 0; i < size; ++i) {
        const int half = growsForward ? i : size - 1 - i, along = i - size / 2;
        rows.push_back(isUpright ? QRect(middle.x() - half, middle.y() + along, 2 * half + 1, 1)
                                 : QRect(middle.x() + along, middle.y() - half, 1, 2 * half + 1));
    }
    dc.Fill(rows, color);
}

// In the middle of the box: seven pixels wide and three thick in one of nine, and in proportion in others.
void DrawTick(Dc& dc, const QRect& box, COLORREF color) {
    const int size = std::min(box.width(), box.height());
    const int width = std::max(3, size * 7 / 9), thickness = std::max(2, width * 3 / 7),
              lowest = (width - 1) / 3;
    const int drop = width - 1 - lowest;
    const QPoint corner = box.topLeft() + QPoint(box.width() - width, box.height() - drop - thickness) / 2;
    std::vector<QRect> columns;
    for (int i = 0; i < width; ++i) {
        columns.emplace_back(corner.x() + i, corner.y() + drop - std::abs(i - lowest), 1, thickness);
    }
    dc.Fill(columns, color);
}

UINT LookOf(UINT state) {
    return (state & DFCS_FLAT ? BF_FLAT : 0U) | (state & DFCS_MONO ? BF_MONO : 0U);
}

void DrawCheck(Dc& dc, const RECT& area, UINT state, COLORREF ink) {
    const int size = std::min(area.Width(), area.Height());
    RECT box{area.left + (area.Width() - size) / 2, area.top + (area.Height() - size) / 2, 0, 0};
    box.right = box.left + size;
    box.bottom = box.top + size;
    DrawEdge(&dc, box, EDGE_SUNKEN, BF_RECT | BF_ADJUST | LookOf(state));
    FillRect(&dc, box,
             GetSysColorBrush(state & (DFCS_INACTIVE | DFCS_PUSHED) ? COLOR_BTNFACE : COLOR_WINDOW));
    if (state & DFCS_CHECKED) DrawTick(dc, ToBox(box), ink);
}

void DrawRadio(Dc& dc, const RECT& area, UINT state, COLORREF ink) {
    const int size = std::min(area.Width(), area.Height());
    const QRect box(area.left + (area.Width() - size) / 2, area.top + (area.Height() - size) / 2, size, size);
    const QRegion disc = RoundedArea(box, size, size);
    const QRegion ring = OutlineOf(disc);
    const bool isGray = state & (DFCS_INACTIVE | DFCS_PUSHED);
    dc.Fill(disc, *GetSysColorBrush(isGray ? COLOR_BTNFACE : COLOR_WINDOW));
    dc.Fill(ring, *GetSysColorBrush(COLOR_3DDKSHADOW));
    if (!(state & DFCS_CHECKED)) return;
    const int dot = std::max(2, size / 3 + (size - size / 3) % 2);
    const QRegion middle =
        RoundedArea(QRect(box.left() + (size - dot) / 2, box.top() + (size - dot) / 2, dot, dot), dot, dot);
    dc.Fill(std::span(middle.begin(), middle.end()), ink);
}

void DrawButtonFace(Dc& dc, RECT area, UINT state) {
    const UINT edge = state & DFCS_PUSHED ? EDGE_SUNKEN : EDGE_RAISED;
    DrawEdge(&dc, area, edge, BF_RECT | BF_ADJUST | BF_MIDDLE | LookOf(state));
}

} // namespace

void DrawEdge(HDC dc, RECT& area, UINT edge, UINT flags) {
    QRect inside = DrawRing(*dc, ToBox(area), outerRings,
                            flags & BF_MONO ? COLOR_WINDOWFRAME : COLOR_BTNSHADOW, edge, flags);
    inside = DrawRing(*dc, inside, innerRings, flags & BF_MONO ? COLOR_WINDOW : COLOR_BTNFACE, edge, flags);
    if (flags & BF_MIDDLE) {
        dc->Fill(std::span(&inside, 1), GetSysColor(flags & BF_MONO ? COLOR_WINDOW : COLOR_BTNFACE));
    }
    if (flags & BF_ADJUST) {
        area = {inside.left(), inside.top(), inside.left() + inside.width(), inside.top() + inside.height()};
    }
}

// Drawn twice it is gone, because it inverts every second pixel.
void DrawFocusRect(HDC dc, const RECT& area) {
    static const QImage checkers = [] {
        QImage image(2, 2, QImage::Format_RGB32);
        image.fill(Qt::black);
        image.setPixel(0, 0, 0xFFFFFFFF);
        image.setPixel(1, 1, 0xFFFFFFFF);
        return image;
    }();
    QPainter* painter = dc->Begin(QPainter::RasterOp_SourceXorDestination);
    if (!painter) return;
    for (const QRect& side : OutlineOf(ToBox(area))) painter->fillRect(side, QBrush(checkers));
}

void DrawFrameControl(HDC dc, const RECT& area, FrameControl kind, UINT state) {
    if (area.IsEmpty()) return;
    const COLORREF ink = GetSysColor(state & DFCS_INACTIVE ? COLOR_BTNSHADOW : COLOR_BTNTEXT);
    if (kind == FrameControl::Check) return DrawCheck(*dc, area, state, ink);
    if (kind == FrameControl::Radio) return DrawRadio(*dc, area, state, ink);
    DrawButtonFace(*dc, area, state);
    const int shift = state & DFCS_PUSHED ? 1 : 0;
    if (kind != FrameControl::PushButton) DrawArrow(*dc, ToBox(area).translated(shift, shift), kind, ink);
}

} // namespace plat
