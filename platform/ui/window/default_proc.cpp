// What every window does with a message that nobody else wanted.
#include "platform/ui/drawing/gdi.h"
#include "platform/ui/window/input.h"
#include "platform/ui/window/qt_text.h"
#include "platform/ui/window/window_tree.h"
#include "platform/ui/window/window_widget.h"

namespace plat {

namespace {

LRESULT PaintBackgroundOnly(HWND window, WPARAM dc) {
    if (dc) return SendMessage(window, WM_ERASEBKGND, dc);
    PAINTSTRUCT paint;
    if (BeginPaint(window, paint)) EndPaint(window, paint);
    return 0;
}

LRESULT EraseWithClassBrush(const Window& window, HDC dc) {
    if (!window.windowClass->background || !dc) return 0;
    RECT area;
    GetClipBox(dc, area);
    FillRect(dc, area, window.windowClass->background);
    return 1;
}

LRESULT AskForCursor(const Window& window, WPARAM wParam, LPARAM lParam) {
    if (window.parent && SendMessage(window.parent->handle, WM_SETCURSOR, wParam, lParam)) return 1;
    if (LOWORD(static_cast<uintptr_t>(lParam)) == HTCLIENT && window.windowClass->cursor) {
        SetCursor(window.windowClass->cursor);
    }
    return 0;
}

void TakeText(Window& window, const Text& text) {
    window.text = text;
    if (window.host) window.host->setWindowTitle(ToQString(text));
    InvalidateRect(window.handle, nullptr, true);
}

LRESULT HandToParent(const Window& window, UINT message, WPARAM wParam, LPARAM lParam) {
    return window.parent ? SendMessage(window.parent->handle, message, wParam, lParam) : 0;
}

} // namespace

LRESULT DefWindowProc(HWND handle, UINT message, WPARAM wParam, LPARAM lParam) {
    const WindowPtr window = FindWindow(handle);
    if (!window) return 0;
    switch (message) {
    case WM_PAINT: return PaintBackgroundOnly(handle, wParam);
    case WM_ERASEBKGND: return EraseWithClassBrush(*window, reinterpret_cast<HDC>(wParam));
    case WM_SETCURSOR: return AskForCursor(*window, wParam, lParam);
    case WM_CLOSE: DestroyWindow(handle); return 0;
    case WM_SETTEXT: TakeText(*window, *reinterpret_cast<const Text*>(lParam)); return 1;
    case WM_GETTEXT: *reinterpret_cast<Text*>(lParam) = window->text; [[fallthrough]];
    case WM_GETTEXTLENGTH: return static_cast<LRESULT>(window->text.size());
    case WM_SETFONT:
        window->font = reinterpret_cast<HFONT>(wParam);
        if (lParam) InvalidateRect(handle, nullptr, true);
        return 0;
    case WM_GETFONT: return reinterpret_cast<LRESULT>(window->font);
    case WM_SETREDRAW:
        window->redraws = wParam != 0;
        if (window->redraws && TopOf(*window).host) TopOf(*window).host->SchedulePaint();
        return 0;
    case WM_RBUTTONUP: {
        const POINT screen = MapPoint(handle, HWND{}, {GetX(lParam), GetY(lParam)});
        SendMessage(handle, WM_CONTEXTMENU, handle.id, MAKELPARAM(screen.x, screen.y));
        return 0;
    }
    case WM_CONTEXTMENU:
    case WM_MOUSEWHEEL: return HandToParent(*window, message, wParam, lParam);
    default: return 0;
    }
}

} // namespace plat
