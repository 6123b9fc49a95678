// BUTTON: push buttons, check boxes, radio buttons, and buttons that their parent draws.
#include "platform/ui/controls/ctl_common.h"
#include "platform/ui/drawing/text.h"
#include "platform/ui/services/system.h"
#include "platform/ui/window/input.h"

#include <algorithm>
#include <utility>

namespace plat {

namespace {

constexpr DWORD kindBits = 0x0F;
constexpr int markSize = 13, markGap = 4;
constexpr LPARAM repeated = LPARAM(1) << 30;

struct Button {
    bool isChecked = false;
    bool isDown = false;  // looks pressed
    bool byKey = false;   // Space holds it
    bool byMouse = false; // the mouse holds it, wherever the pointer is
};

DWORD KindOf(HWND window) {
    return GetStyle(window) & kindBits;
}

bool HasMark(HWND window) {
    const DWORD kind = KindOf(window);
    return kind == BS_CHECKBOX || kind == BS_RADIOBUTTON;
}

void Look(HWND window, Button& button, bool isDown) {
    if (std::exchange(button.isDown, isDown) != isDown) InvalidateRect(window, nullptr, false);
}

void Press(HWND window, Button& button) {
    if (!FocusOn(window) || !IsWindowEnabled(window)) return;
    button.byMouse = true;
    SetCapture(window);
    Look(window, button, true);
}

void Release(HWND window, Button& button, POINT point) {
    if (!std::exchange(button.byMouse, false)) return;
    const bool isClick = GetClientRect(window).Contains(point);
    Look(window, button, false);
    ReleaseCapture();
    if (isClick && IsWindow(window)) TellParent(window, BN_CLICKED);
}

void LetGo(HWND window, Button& button) {
    button.byMouse = button.byKey = false;
    LetMouseGo(window);
    Look(window, button, false);
}

void FocusChanged(HWND window, Button& button, bool has) {
    if (!has) LetGo(window, button);
    InvalidateRect(window, nullptr, false);
    if (GetStyle(window) & BS_NOTIFY) TellParent(window, has ? BN_SETFOCUS : BN_KILLFOCUS);
}

UINT TextFormat(DWORD style, UINT standard) {
    const DWORD side = style & BS_CENTER;
    const UINT align = side == BS_LEFT     ? UINT(DT_LEFT)
                       : side == BS_RIGHT  ? UINT(DT_RIGHT)
                       : side == BS_CENTER ? UINT(DT_CENTER)
                                           : standard;
    return align | (style & BS_MULTILINE ? UINT(DT_WORDBREAK) : UINT(DT_SINGLELINE));
}

// Moves the text's box so that it stands in the middle of its room; returns the box of the text alone.
RECT PlaceText(HDC dc, const Text& text, RECT& room, UINT format) {
    RECT box = room;
    const int height = DrawText(dc, text, box, format | DT_CALCRECT);
    const int width = box.Width();
    room.top += std::max(0, (room.Height() - height) / 2);
    const int left = format & DT_CENTER  ? room.left + (room.Width() - width) / 2
                     : format & DT_RIGHT ? room.right - width
                                         : room.left;
    return {left, room.top, left + width, room.top + height};
}

void DrawPushButton(HWND window, const Button& button, ControlPaint& paint) {
    constexpr int inset = 3;
    const bool isDown = button.isDown;
    const bool hasFocus = GetFocus() == window;
    RECT face = paint.Client();
    DrawEdge(paint.Dc(), face, isDown ? EDGE_SUNKEN : EDGE_RAISED, BF_RECT | BF_ADJUST | BF_MIDDLE);
    const RECT focus{face.left + 1, face.top + 1, face.right - 1, face.bottom - 1};
    RECT room{face.left + inset, face.top, face.right - inset, face.bottom};
    if (isDown) room = room.MovedBy(1, 1);
    const Text text = GetWindowText(window);
    const UINT format = TextFormat(GetStyle(window), DT_CENTER);
    PlaceText(paint.Dc(), text, room, format);
    DrawText(paint.Dc(), text, room, format);
    if (hasFocus) DrawFocusRect(paint.Dc(), focus);
}

void DrawMarkAndText(HWND window, const Button& button, ControlPaint& paint) {
    const RECT client = paint.Client();
    paint.FillBackground();
    const int mark = Scaled(window, markSize), top = (client.Height() - mark) / 2;
    const UINT state = (button.isChecked ? UINT(DFCS_CHECKED) : 0U) |
                       (button.isDown ? UINT(DFCS_PUSHED) : 0U) |
                       (IsWindowEnabled(window) ? 0U : UINT(DFCS_INACTIVE));
    DrawFrameControl(paint.Dc(), {0, top, mark, top + mark},
                     KindOf(window) == BS_RADIOBUTTON ? FrameControl::Radio : FrameControl::Check, state);

    RECT room{mark + Scaled(window, markGap), 0, client.right - 1, client.bottom};
    const Text text = GetWindowText(window);
    if (room.IsEmpty()) return;
    const UINT format = TextFormat(GetStyle(window), DT_LEFT);
    RECT box = PlaceText(paint.Dc(), text.empty() ? Text(u" ") : text, room, format); // room for the focus
    DrawText(paint.Dc(), text, room, format);
    if (GetFocus() != window) return;
    box = {box.left - 1, box.top - 1, std::min(box.right + 1, client.right), box.bottom + 1};
    DrawFocusRect(paint.Dc(), box);
}

void AskParentToDraw(HWND window, const Button& button, ControlPaint& paint) {
    DRAWITEMSTRUCT item;
    item.state = (button.isDown ? int(ODS_SELECTED) : 0) | (GetFocus() == window ? int(ODS_FOCUS) : 0) |
                 (IsWindowEnabled(window) ? 0 : int(ODS_DISABLED));
    item.dc = paint.Dc();
    item.rect = paint.Client();
    item.window = window;
    SendMessage(GetParent(window), WM_DRAWITEM, 0, reinterpret_cast<LPARAM>(&item));
}

void Paint(HWND window, const Button& button, WPARAM wParam) {
    ControlPaint paint(window, wParam, WM_CTLCOLORBTN, COLOR_BTNFACE);
    if (KindOf(window) == BS_OWNERDRAW) {
        AskParentToDraw(window, button, paint);
    } else if (HasMark(window)) {
        DrawMarkAndText(window, button, paint);
    } else {
        DrawPushButton(window, button, paint);
    }
}

} // namespace

LRESULT ButtonProc(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    const auto button = StateOf<Button>(window);
    if (!button) return 0;
    const POINT point{GetX(lParam), GetY(lParam)};
    switch (message) {
    case BM_GETCHECK: return button->isChecked;
    case BM_SETCHECK:
        if (std::exchange(button->isChecked, wParam != 0) != (wParam != 0))
            InvalidateRect(window, nullptr, false);
        return 0;
    case WM_LBUTTONDOWN:
    case WM_LBUTTONDBLCLK: Press(window, *button); return 0;
    case WM_MOUSEMOVE:
        if (button->byMouse) Look(window, *button, GetClientRect(window).Contains(point));
        return 0;
    case WM_LBUTTONUP: Release(window, *button, point); return 0;
    case WM_CAPTURECHANGED:
        if (button->byMouse) LetGo(window, *button);
        return 0;
    case WM_KEYDOWN:
        if (wParam != VK_SPACE || (lParam & repeated) || button->byMouse) break;
        button->byKey = true;
        Look(window, *button, true);
        return 0;
    case WM_KEYUP:
        if (wParam != VK_SPACE || !std::exchange(button->byKey, false)) break;
        Look(window, *button, false);
        TellParent(window, BN_CLICKED);
        return 0;
    case WM_SETFOCUS: FocusChanged(window, *button, true); return 0;
    case WM_KILLFOCUS: FocusChanged(window, *button, false); return 0;
    case WM_ERASEBKGND: return 1; // painted with the rest
    case WM_PAINT: Paint(window, *button, wParam); return 0;
    default: break;
    }
    return DefWindowProc(window, message, wParam, lParam);
}

} // namespace plat
