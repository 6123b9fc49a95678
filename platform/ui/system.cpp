#include "platform/ui/system.h"
#include "platform/base/devicescreen.h"
#include "platform/ui/unbuilt.h"
#pragma GCC diagnostic ignored "-Wunused-parameter"

namespace plat {

COLORREF GetSysColor(int index) {
    switch (index) {
    case COLOR_WINDOW:
    case COLOR_BTNHIGHLIGHT:
    case COLOR_HIGHLIGHTTEXT: return RGB(255, 255, 255);
    case COLOR_BTNFACE: return RGB(240, 240, 240);
    case COLOR_WINDOWFRAME: return RGB(100, 100, 100);
    case COLOR_BTNSHADOW: return RGB(160, 160, 160);
    case COLOR_3DDKSHADOW: return RGB(105, 105, 105);
    case COLOR_3DLIGHT: return RGB(227, 227, 227);
    case COLOR_GRAYTEXT: return RGB(109, 109, 109);
    case COLOR_HIGHLIGHT: return RGB(0, 120, 215);
    default: return RGB(0, 0, 0);
    }
}

int GetSystemMetrics(int index) {
    switch (index) {
    case SM_CXSCREEN: return DeviceScreen::Get().size.cx;
    case SM_CYSCREEN: return DeviceScreen::Get().size.cy;
    case SM_CXVSCROLL:
    case SM_CYHSCROLL: return 17;
    case SM_CYCAPTION: return 22;
    case SM_CXDLGFRAME: return 4;
    case SM_CXEDGE: return 2;
    case SM_CXBORDER: return 1;
    default: return 0;
    }
}

FrameEdges GetFrameEdges(DWORD style, DWORD exStyle) {
    constexpr DWORD kCaption = 0x00C00000, kBorder = 0x00800000, kDialogFrame = 0x00400000;
    constexpr DWORD kClientEdge = 0x200, kStaticEdge = 0x20000;
    const bool hasCaption = (style & kCaption) == kCaption;
    int edge = hasCaption || (style & kDialogFrame) ? GetSystemMetrics(SM_CXDLGFRAME)
               : (style & kBorder)                  ? GetSystemMetrics(SM_CXBORDER)
                                                    : 0;
    if (exStyle & kClientEdge) edge += GetSystemMetrics(SM_CXEDGE);
    if (exStyle & kStaticEdge) edge += GetSystemMetrics(SM_CXBORDER);
    return {edge, edge + (hasCaption ? GetSystemMetrics(SM_CYCAPTION) : 0), edge, edge};
}

SIZE FrameSize(DWORD style, DWORD exStyle) {
    const FrameEdges edges = GetFrameEdges(style, exStyle);
    return {edges.left + edges.right, edges.top + edges.bottom};
}

HBRUSH GetSysColorBrush(int index) {
    Unbuilt(__func__);
}
int GetAnsiCodePage() {
    Unbuilt(__func__);
}
int GetLocaleId() {
    Unbuilt(__func__);
}
void SetLanguageForTests(int codePage, int locale) {
    Unbuilt(__func__);
}

} // namespace plat
