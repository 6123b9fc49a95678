#include "platform/ui/scrollbar.h"
#include "platform/ui/unbuilt.h"
#pragma GCC diagnostic ignored "-Wunused-parameter"

namespace plat {

bool GetScrollInfo(HWND window, bool vertical, SCROLLINFO& info) {
    Unbuilt(__func__);
}
void SetScrollInfo(HWND window, bool vertical, const SCROLLINFO& info, bool redraw, bool keepDisabled) {
    Unbuilt(__func__);
}
void SetScrollPos(HWND window, bool vertical, int position, bool redraw) {
    Unbuilt(__func__);
}
void ShowScrollBar(HWND window, bool vertical, bool show) {
    Unbuilt(__func__);
}
void PaintScrollBars(HWND window, HDC windowDc) {}
bool HandleScrollBarMouse(HWND window, UINT message, POINT inWindow) {
    return {};
}

} // namespace plat
