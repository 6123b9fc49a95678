#include "platform/ui/drawing/drawing_objects.h"

#include <algorithm>
#include <array>

namespace plat {

namespace {

template <class T>
void GiveUp(T* object) {
    if (object && !object->isStock && !object->ref.deref()) delete object;
}

Brush* NewBrush(Brush::Kind kind, COLORREF color) {
    auto* brush = new Brush;
    brush->kind = kind;
    brush->color = color;
    return brush;
}

Pen* NewPen(Qt::PenStyle style, COLORREF color) {
    auto* pen = new Pen;
    pen->style = style;
    pen->color = color;
    return pen;
}

Qt::PenStyle ToPenStyle(UINT style) {
    switch (style & 0xF) {
    case PS_DASH: return Qt::DashLine;
    case PS_DOT: return Qt::DotLine;
    case PS_NULL: return Qt::NoPen;
    default: return Qt::SolidLine;
    }
}

} // namespace

void DeleteObject(HPEN pen) {
    GiveUp(pen);
}
void DeleteObject(HBRUSH brush) {
    GiveUp(brush);
}
void DeleteObject(HFONT font) {
    GiveUp(font);
}
void DeleteObject(HBITMAP bitmap) {
    GiveUp(bitmap);
}

HPEN CreatePen(int style, int width, COLORREF color) {
    Pen* pen = NewPen(ToPenStyle(static_cast<UINT>(style)), color);
    pen->width = std::clamp(std::abs(Near(width)), 1, 0x7FFF);
    return HandOut(pen);
}

HPEN ExtCreatePen(UINT style, int width, COLORREF color) {
    const HPEN pen = CreatePen(static_cast<int>(style & 0xF), width, color);
    const UINT cap = style & 0xF00, join = style & 0xF000;
    pen->cap = cap == PS_ENDCAP_FLAT ? Qt::FlatCap : cap == PS_ENDCAP_SQUARE ? Qt::SquareCap : Qt::RoundCap;
    pen->join = join == PS_JOIN_MITER   ? Qt::SvgMiterJoin
                : join == PS_JOIN_BEVEL ? Qt::BevelJoin
                                        : Qt::RoundJoin;
    return pen;
}

HBRUSH CreateSolidBrush(COLORREF color) {
    return HandOut(NewBrush(Brush::Solid, color));
}

HBRUSH CreatePatternBrush(HBITMAP pattern) {
    if (!pattern) return nullptr;
    Brush* brush = NewBrush(pattern->bits == 1 ? Brush::TwoColors : Brush::Picture, 0);
    brush->pattern = pattern->surface->Image().copy();
    brush->pattern.setDevicePixelRatio(1);
    return HandOut(brush);
}

HBRUSH GetStockObject(StockBrush kind) {
    static const std::array<HBRUSH, 6> brushes = {
        MakeStock(NewBrush(Brush::None, 0)),
        MakeStock(NewBrush(Brush::Solid, RGB(255, 255, 255))),
        MakeStock(NewBrush(Brush::Solid, RGB(192, 192, 192))),
        MakeStock(NewBrush(Brush::Solid, RGB(128, 128, 128))),
        MakeStock(NewBrush(Brush::Solid, RGB(64, 64, 64))),
        MakeStock(NewBrush(Brush::Solid, RGB(0, 0, 0))),
    };
    return brushes[static_cast<size_t>(kind)];
}

HPEN GetStockObject(StockPen kind) {
    static const std::array<HPEN, 3> pens = {
        MakeStock(NewPen(Qt::NoPen, 0)),
        MakeStock(NewPen(Qt::SolidLine, RGB(255, 255, 255))),
        MakeStock(NewPen(Qt::SolidLine, RGB(0, 0, 0))),
    };
    return pens[static_cast<size_t>(kind)];
}

HFONT CreateFontIndirect(const LOGFONT& description) {
    auto* font = new Font;
    font->description = description;
    return HandOut(font);
}

LOGFONT GetLogFont(HFONT font) {
    return font ? font->description : GetMessageFont()->description;
}

HFONT GetMessageFont() {
    static const HFONT font = [] {
        auto* made = new Font;
        made->description.height = -12;
        return MakeStock(made);
    }();
    return font;
}

} // namespace plat
