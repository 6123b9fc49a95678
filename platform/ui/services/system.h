// System colours, measures and language settings, in one place.
#pragma once

#include "platform/base/types.h"

namespace plat {

// 5, 8 and 15 are numbers that scripts know.
enum : int {
    COLOR_WINDOW = 5,
    COLOR_WINDOWFRAME = 6,
    COLOR_MENUTEXT = 7,
    COLOR_WINDOWTEXT = 8,
    COLOR_HIGHLIGHT = 13,
    COLOR_HIGHLIGHTTEXT = 14,
    COLOR_BTNFACE = 15,
    COLOR_BTNSHADOW = 16,
    COLOR_GRAYTEXT = 17,
    COLOR_BTNTEXT = 18,
    COLOR_BTNHIGHLIGHT = 20,
    COLOR_3DDKSHADOW = 21,
    COLOR_3DLIGHT = 22,
};
COLORREF GetSysColor(int index);
HBRUSH GetSysColorBrush(int index); // never deleted

enum : int {
    SM_CXSCREEN = 0,
    SM_CYSCREEN = 1,
    SM_CXVSCROLL = 2,
    SM_CYHSCROLL = 3,
    SM_CYCAPTION = 4,
    SM_CXBORDER = 5,
    SM_CXDLGFRAME = 7,
    SM_CYMENU = 15,
    SM_CXFRAME = 32,
    SM_CYFRAME = 33,
    SM_CXEDGE = 45,
};
int GetSystemMetrics(int index);

// What a window of that style has around its client area, scroll bars left out.
struct FrameEdges {
    int left = 0, top = 0, right = 0, bottom = 0;
};
FrameEdges GetFrameEdges(DWORD style, DWORD exStyle);
SIZE FrameSize(DWORD style, DWORD exStyle); // both sides together

bool IsUserJapanese(); // yes, until a program tells another locale
void SetLocaleId(int locale);

} // namespace plat
