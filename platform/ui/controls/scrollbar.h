// Scroll bars in the frame of a window. They are there when the style has WS_HSCROLL or WS_VSCROLL.
#pragma once

#include "platform/base/types.h"

namespace plat {

// The largest position is nMax - nPage.
struct SCROLLINFO {
    int nMin = 0, nMax = 0, nPage = 0, nPos = 0;
};
bool GetScrollInfo(HWND window, bool vertical, SCROLLINFO& info); // false: the window has no such bar
void SetScrollInfo(HWND window, bool vertical, const SCROLLINFO& info, bool redraw, bool keepDisabled);
void SetScrollPos(HWND window, bool vertical, int position, bool redraw);
void ShowScrollBar(HWND window, bool vertical, bool show);

// How thick the window's bars are. Windows that are made in it or for it later on begin with the same.
void SetScrollBarSize(HWND window, int thickness);
int GetScrollBarSize(HWND window);

// WM_HSCROLL and WM_VSCROLL, low word of wParam.
enum : int {
    SB_LINEUP = 0,
    SB_LINEDOWN = 1,
    SB_PAGEUP = 2,
    SB_PAGEDOWN = 3,
    SB_THUMBPOSITION = 4,
    SB_THUMBTRACK = 5,
    SB_TOP = 6,
    SB_BOTTOM = 7,
    SB_ENDSCROLL = 8,
};

// Of the two thumb codes. It begins in the high word, and goes on above it.
constexpr int ThumbPosition(WPARAM word) {
    return static_cast<int>(word >> 16);
}

// For the window layer. The context begins at the window's corner; bars cover their strips in it.
void PaintScrollBars(HWND window, HDC windowDc);

// A mouse message on the frame, or one while a bar has the mouse; the point counts from the window's corner.
// True: it was for a bar.
bool HandleScrollBarMouse(HWND window, UINT message, POINT inWindow);

} // namespace plat
