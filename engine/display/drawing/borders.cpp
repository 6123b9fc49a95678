// Thirteen kinds of borders, as a box, with round corners, and as a line.
#include "engine/display/drawing/image_draw.h"
#include "platform/ui/drawing/handles.h"
#include "platform/ui/services/system.h"

#include <algorithm>
#include <optional>

namespace {

using plat::RECT;

constexpr int light = plat::COLOR_BTNHIGHLIGHT, shadow = plat::COLOR_BTNSHADOW, dark = plat::COLOR_3DDKSHADOW,
              ink = plat::COLOR_WINDOWFRAME;

// The kinds before Plain are the system's edges.
struct Edge {
    plat::UINT edge, flags;
    int asLine; // its thickness
};
constexpr Edge edges[] = {
    {plat::EDGE_SUNKEN, 0, 3},
    {plat::EDGE_RAISED, 0, 3},
    {plat::EDGE_ETCHED, 0, 2},
    {plat::EDGE_BUMP, 0, 4},
    {plat::EDGE_BUMP, plat::BF_FLAT, 3},
    {plat::EDGE_SUNKEN, plat::BF_MONO, 3},
    {plat::EDGE_ETCHED, plat::BF_SOFT, 3},
    {plat::EDGE_BUMP, plat::BF_SOFT, 3},
};

void UsePen(plat::HDC dc, int color, int kind = BorderKind::Plain) {
    const int style = kind == BorderKind::Dash  ? plat::PS_DASH
                      : kind == BorderKind::Dot ? plat::PS_DOT
                                                : plat::PS_SOLID;
    plat::SelectObject(dc, plat::OwnedPen(plat::CreatePen(style, 1, plat::GetSysColor(color))));
}

void DrawEdge(plat::HDC dc, RECT area, int kind) {
    plat::DrawEdge(dc, area, edges[kind].edge, plat::BF_RECT | edges[kind].flags);
}

// Of the two flat kinds: the colour above and to the left, and the other one.
std::pair<int, int> FlatColors(int kind) {
    return kind == BorderKind::FlatSunken ? std::pair(shadow, light) : std::pair(light, shadow);
}

void DrawBox(plat::HDC dc, const RECT& area, int kind) {
    if (kind < BorderKind::Plain) return DrawEdge(dc, area, kind);
    const auto [left, top, right, bottom] = area;
    if (kind < BorderKind::FlatSunken) {
        UsePen(dc, ink, kind);
        return plat::Rectangle(dc, left, top, right, bottom);
    }
    const auto [first, second] = FlatColors(kind);
    plat::FillRect(dc, {left, top, right, top + 1}, plat::GetSysColorBrush(first));
    plat::FillRect(dc, {left, top, left + 1, bottom}, plat::GetSysColorBrush(first));
    plat::FillRect(dc, {right - 1, top + 1, right, bottom}, plat::GetSysColorBrush(second));
    plat::FillRect(dc, {left + 1, bottom - 1, right, bottom}, plat::GetSysColorBrush(second));
}

void DrawLine(plat::HDC dc, const RECT& area, bool isHorizontal, int kind) {
    const auto strip = [&](int offset, int thickness) {
        const int x = (area.left + area.right) / 2 + offset, y = (area.top + area.bottom) / 2 + offset;
        return isHorizontal ? RECT{area.left, y, area.right, y + thickness}
                            : RECT{x, area.top, x + thickness, area.bottom};
    };
    if (kind < BorderKind::Plain) return DrawEdge(dc, strip(0, edges[kind].asLine), kind);
    if (kind >= BorderKind::FlatSunken) {
        const auto [first, second] = FlatColors(kind);
        plat::FillRect(dc, strip(0, 1), plat::GetSysColorBrush(first));
        return plat::FillRect(dc, strip(1, 1), plat::GetSysColorBrush(second));
    }
    if (kind != BorderKind::Plain) UsePen(dc, ink, kind);
    const RECT line = strip(0, 0);
    plat::MoveToEx(dc, line.left, line.top);
    plat::LineTo(dc, line.right, line.bottom);
}

// Outlines upon outlines; a side that is spared keeps what has been drawn there.
class RoundBorder {
public:
    RoundBorder(plat::HDC dc, const RECT& area, int radius) : dc_(dc), area_(area), hasRadius_(radius >= 1) {
        const int side = std::min(area.Width(), area.Height());
        if (hasRadius_) corner_ = std::min(2 * std::min(radius, side), side);
    }

    void Draw(int kind) {
        switch (kind) {
        case BorderKind::Sunken: return DrawSunken();
        case BorderKind::Raised: return DrawRaised();
        case BorderKind::Etched: Outline(light, {1, 1, 0, 0}); return Outline(shadow, {0, 0, -1, -1});
        case BorderKind::Bump: return DrawBump();
        case BorderKind::GrayFrame: return Outline(shadow);
        case BorderKind::Soft: Outline(ink); return Outline(plat::COLOR_WINDOW, {1, 1, -1, -1});
        case BorderKind::SoftEtched: return DrawSoftEtched();
        case BorderKind::SoftBump: return DrawSoftBump();
        case BorderKind::FlatSunken:
        case BorderKind::FlatRaised: return DrawFlat(kind);
        default: return Outline(ink, {}, kind);
        }
    }

private:
    void Outline(int color, RECT by = {}, int kind = BorderKind::Plain) const {
        UsePen(dc_, color, kind);
        plat::RoundRect(dc_, area_.left + by.left, area_.top + by.top, area_.right + by.right,
                        area_.bottom + by.bottom, corner_, corner_);
    }
    void Spare(std::initializer_list<RECT> parts) const {
        for (const RECT& part : parts)
            plat::ExcludeClipRect(dc_, part.left, part.top, part.right, part.bottom);
    }

    // How far from the corners the spared sides begin, how deep they are, and where the upright ones start.
    struct Measures {
        int corner, depth, start;
    };
    Measures Measure(bool followsRadius) const {
        return followsRadius && hasRadius_ ? Measures{corner_ / 10, corner_ / 5, corner_ / 4}
                                           : Measures{8, 4, 5};
    }
    void SpareLowerRight(Measures m, std::optional<int> bottomFrom) const {
        const auto [l, t, r, b] = area_;
        if (bottomFrom) Spare({{l + *bottomFrom, b - m.depth, r - m.corner, b}});
        Spare({{r - m.depth, t + m.start, r, b - m.corner}, {r - m.corner, b - m.corner, r, b}});
    }
    void SpareUpperLeft(Measures m, int leftDepth) const {
        const auto [l, t, r, b] = area_;
        Spare({{l + m.corner, t - 1, r - m.depth, t + m.start},
               {l - 1, t + m.corner, l + leftDepth, b - m.depth},
               {l, t, l + m.corner, t + m.corner}});
    }

    void DrawSunken() const {
        Outline(light);
        SpareLowerRight(Measure(true), Measure(true).depth);
        Outline(shadow, {1, 0, 0, 0});
        Outline(shadow, {1, 1, 0, 0});
        Outline(dark);
    }
    void DrawRaised() const {
        Outline(light);
        SpareUpperLeft(Measure(true), Measure(true).depth);
        Outline(shadow);
        Outline(shadow, {0, 0, -1, 0});
        Outline(dark, {0, 0, -1, -1});
    }
    void DrawBump() const {
        const auto [l, t, r, b] = area_;
        {
            const plat::DcScope scope(dc_);
            Spare({{l, b - 6, r - 8, b}, {r - 6, t, r, b - 8}, {r - 8, b - 8, r, b}});
            Outline(dark, {1, 1, 0, 0});
        }
        Spare({{l + 1, t, r - 4, t + 5}, {l, t + 1, l + 5, b - 4}, {l + 1, t + 1, l + 9, t + 9}});
        Outline(dark);
    }
    void DrawSoftEtched() const {
        Outline(dark);
        SpareUpperLeft(Measure(false), 5);
        Outline(light);
        Outline(shadow, {0, 0, -1, -1});
    }
    void DrawSoftBump() const {
        Outline(dark);
        SpareLowerRight(Measure(false), 5);
        Outline(shadow, {1, 1, 0, 0});
        Outline(light);
    }
    void DrawFlat(int kind) const {
        const auto [upperLeft, lowerRight] = FlatColors(kind);
        Outline(lowerRight);
        SpareLowerRight(Measure(true), hasRadius_ ? std::nullopt : std::optional(5));
        Outline(upperLeft);
    }

    plat::HDC dc_;
    RECT area_;
    bool hasRadius_;
    int corner_ = 20; // the diameter
};

} // namespace

void ImageDrawBase::DrawBorder(const RECT& area, int shape, int kind, int radius) const {
    if (area.IsEmpty() || kind < BorderKind::Sunken || kind > BorderKind::FlatRaised) return;
    const plat::ClipScope clip(dc_, area);
    plat::SelectObject(dc_, plat::GetStockObject(plat::StockBrush::Null));
    plat::SetBkMode(dc_, plat::TRANSPARENT);
    switch (shape) {
    case BorderShape::Box: return DrawBox(dc_, area, kind);
    case BorderShape::Round: return RoundBorder(dc_, area, radius).Draw(kind);
    default: return DrawLine(dc_, area, shape == BorderShape::HorizontalLine, kind);
    }
}
