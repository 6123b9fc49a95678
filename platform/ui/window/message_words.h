// What the words of messages carry. Only these functions cast them.
#pragma once

#include "platform/ui/controls/controls.h"
#include "platform/ui/window/message.h"

namespace plat {

// WM_PAINT, WM_ERASEBKGND, WM_PRINTCLIENT and the messages that ask for colours.
inline HDC DcOf(WPARAM word) {
    return reinterpret_cast<HDC>(word);
}
inline WPARAM AsParam(HDC dc) {
    return reinterpret_cast<WPARAM>(dc);
}
inline LRESULT AsResult(HBRUSH brush) {
    return reinterpret_cast<LRESULT>(brush);
}
inline const NMHDR& NoticeOf(LPARAM word) {
    return *reinterpret_cast<const NMHDR*>(word);
}
inline const DRAWITEMSTRUCT& DrawItemOf(LPARAM word) {
    return *reinterpret_cast<const DRAWITEMSTRUCT*>(word);
}
inline POINT PointOf(LPARAM word) {
    return {GetX(word), GetY(word)};
}

inline void SetWindowFont(HWND window, HFONT font, bool redraw = true) {
    SendMessage(window, WM_SETFONT, reinterpret_cast<WPARAM>(font), redraw);
}
inline HFONT GetWindowFont(HWND window) {
    return reinterpret_cast<HFONT>(SendMessage(window, WM_GETFONT));
}

} // namespace plat
