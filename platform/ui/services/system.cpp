#include "platform/ui/services/system.h"
#include "platform/base/system/devicescreen.h"
#include "platform/ui/drawing/drawing_objects.h"

#include <array>
#include <atomic>

namespace plat {

namespace {

struct SystemColor {
    int index;
    COLORREF color;
};

constexpr SystemColor colors[] = {
    {COLOR_WINDOW, RGB(255, 255, 255)},       {COLOR_WINDOWFRAME, RGB(100, 100, 100)},
    {COLOR_MENUTEXT, RGB(0, 0, 0)},           {COLOR_WINDOWTEXT, RGB(0, 0, 0)},
    {COLOR_HIGHLIGHT, RGB(0, 120, 215)},      {COLOR_HIGHLIGHTTEXT, RGB(255, 255, 255)},
    {COLOR_BTNFACE, RGB(240, 240, 240)},      {COLOR_BTNSHADOW, RGB(160, 160, 160)},
    {COLOR_GRAYTEXT, RGB(109, 109, 109)},     {COLOR_BTNTEXT, RGB(0, 0, 0)},
    {COLOR_BTNHIGHLIGHT, RGB(255, 255, 255)}, {COLOR_3DDKSHADOW, RGB(105, 105, 105)},
    {COLOR_3DLIGHT, RGB(227, 227, 227)},
};

constexpr int japaneseLocale = 1041;
std::atomic<int> localeId{japaneseLocale};

using SystemBrushes = std::array<HBRUSH, std::size(colors)>;

SystemBrushes MakeSystemBrushes() {
    SystemBrushes brushes;
    for (size_t i = 0; i < brushes.size(); ++i) {
        auto* brush = new Brush;
        brush->color = colors[i].color;
        brushes[i] = MakeStock(brush);
    }
    return brushes;
}

} // namespace

COLORREF GetSysColor(int index) {
    for (const SystemColor& row : colors) {
        if (row.index == index) return row.color;
    }
    return RGB(0, 0, 0);
}

HBRUSH GetSysColorBrush(int index) {
    static const SystemBrushes brushes = MakeSystemBrushes();
    for (size_t i = 0; i < brushes.size(); ++i) {
        if (colors[i].index == index) return brushes[i];
    }
    return GetStockObject(StockBrush::Black);
}

int GetSystemMetrics(int index) {
    switch (index) {
    case SM_CXSCREEN: return DeviceScreen::Get().size.cx;
    case SM_CYSCREEN: return DeviceScreen::Get().size.cy;
    case SM_CXVSCROLL:
    case SM_CYHSCROLL: return 17;
    case SM_CYCAPTION: return 22;
    case SM_CYMENU: return 19;
    case SM_CXFRAME:
    case SM_CYFRAME:
    case SM_CXDLGFRAME: return 4;
    case SM_CXEDGE: return 2;
    case SM_CXBORDER: return 1;
    default: return 0;
    }
}

FrameEdges GetFrameEdges(DWORD style, DWORD exStyle) {
    constexpr DWORD caption = 0x00C00000, border = 0x00800000, dialogFrame = 0x00400000;
    constexpr DWORD clientEdge = 0x200, staticEdge = 0x20000;
    const bool hasCaption = (style & caption) == caption;
    int edge = hasCaption || (style & dialogFrame) ? GetSystemMetrics(SM_CXDLGFRAME)
               : (style & border)                  ? GetSystemMetrics(SM_CXBORDER)
                                                   : 0;
    if (exStyle & clientEdge) edge += GetSystemMetrics(SM_CXEDGE);
    if (exStyle & staticEdge) edge += GetSystemMetrics(SM_CXBORDER);
    return {edge, edge + (hasCaption ? GetSystemMetrics(SM_CYCAPTION) : 0), edge, edge};
}

SIZE FrameSize(DWORD style, DWORD exStyle) {
    const FrameEdges edges = GetFrameEdges(style, exStyle);
    return {edges.left + edges.right, edges.top + edges.bottom};
}

bool IsUserJapanese() {
    return localeId == japaneseLocale;
}
void SetLocaleId(int locale) {
    localeId = locale;
}

} // namespace plat
