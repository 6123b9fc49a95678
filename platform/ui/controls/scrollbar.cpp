#include "platform/ui/controls/scrollbar.h"

#include "platform/ui/drawing/gdi.h"
#include "platform/ui/window/input.h"
#include "platform/ui/window/window_tree.h"
#include "platform/ui/window/window_widget.h"

#include <QTimer>
#include <algorithm>
#include <utility>

namespace plat {

namespace {

constexpr int firstRepeatMs = 400, repeatMs = 50;

enum class BarPart { None, LineUp, PageUp, Thumb, PageDown, LineDown };

struct ScrollBars {
    SCROLLINFO info[2]; // horizontal, vertical

    BarPart held = BarPart::None;
    bool isVertical = false; // the held one
    int grip = 0;            // of the thumb, from its upper end
    int tracked = 0;         // position of the held thumb
    std::unique_ptr<QTimer> repeat;
};

// Along the bar, from its upper or left end.
struct BarShape {
    RECT area;
    int length = 0, arrow = 0, thumb = 0, thumbSize = 0;
};

DWORD StyleBit(bool vertical) {
    return vertical ? WS_VSCROLL : WS_HSCROLL;
}

int LastPosition(const SCROLLINFO& info) {
    return std::max(info.nMin, info.nMax - info.nPage);
}

bool IsNeeded(const SCROLLINFO& info) {
    return LastPosition(info) > info.nMin;
}

RECT AreaOf(const Window& window, bool vertical) {
    const RECT& client = window.client;
    return vertical ? RECT{client.right, client.top, client.right + window.scrollBarSize, client.bottom}
                    : RECT{client.left, client.bottom, client.right, client.bottom + window.scrollBarSize};
}

BarShape ShapeOf(const Window& window, const ScrollBars& bars, bool vertical) {
    const SCROLLINFO& info = bars.info[vertical];
    BarShape shape;
    shape.area = AreaOf(window, vertical);
    shape.length = vertical ? shape.area.Height() : shape.area.Width();
    const int thickness = vertical ? shape.area.Width() : shape.area.Height();
    shape.arrow = std::min(thickness, shape.length / 2);
    const int track = shape.length - 2 * shape.arrow, smallestThumb = thickness / 2;
    if (!IsNeeded(info) || track <= smallestThumb) return shape;

    const int64_t range = int64_t(info.nMax) - info.nMin;
    const int wanted = info.nPage > 0 ? static_cast<int>(track * int64_t(info.nPage) / range) : thickness;
    shape.thumbSize = std::clamp(wanted, smallestThumb, track);
    const bool isHeld = bars.held == BarPart::Thumb && bars.isVertical == vertical;
    const int64_t position = (isHeld ? bars.tracked : info.nPos) - int64_t(info.nMin);
    const int64_t steps = int64_t(LastPosition(info)) - info.nMin;
    shape.thumb = shape.arrow + static_cast<int>((track - shape.thumbSize) * position / steps);
    return shape;
}

BarPart PartAt(const BarShape& shape, int along) {
    if (along < shape.arrow) return BarPart::LineUp;
    if (along >= shape.length - shape.arrow) return BarPart::LineDown;
    if (!shape.thumbSize) return BarPart::None;
    if (along < shape.thumb) return BarPart::PageUp;
    return along < shape.thumb + shape.thumbSize ? BarPart::Thumb : BarPart::PageDown;
}

int Along(const BarShape& shape, bool vertical, POINT inWindow) {
    return vertical ? inWindow.y - shape.area.top : inWindow.x - shape.area.left;
}

void Refresh(Window& window) {
    window.isFrameOld = true;
    if (WindowWidget* host = TopOf(window).host) host->SchedulePaint();
}

void Tell(HWND window, bool vertical, int code, int position = 0) {
    SendMessage(window, vertical ? WM_VSCROLL : WM_HSCROLL, WPARAM(code) | WPARAM(unsigned(position)) << 16);
}

int CodeOf(BarPart part) {
    switch (part) {
    case BarPart::LineUp: return SB_LINEUP;
    case BarPart::LineDown: return SB_LINEDOWN;
    case BarPart::PageUp: return SB_PAGEUP;
    default: return SB_PAGEDOWN;
    }
}

// The pointer has to stay on the held part: a page ends where the thumb meets it.
void StepAgain(HWND handle) {
    const WindowPtr window = FindWindow(handle);
    if (!window) return;
    const auto bars = StateOf<ScrollBars>(handle);
    if (GetCapture() != handle) {
        bars->repeat->stop();
        return;
    }
    bars->repeat->setInterval(repeatMs);
    const bool vertical = bars->isVertical;
    const BarShape shape = ShapeOf(*window, *bars, vertical);
    const POINT client = MapPoint(HWND{}, handle, GetCursorPos());
    const POINT point{client.x + window->client.left, client.y + window->client.top};
    if (!shape.area.Contains(point) || PartAt(shape, Along(shape, vertical, point)) != bars->held) return;
    const GatePass pass(GetTopLevel(handle)); // closed: the next step comes soon
    if (pass) Tell(handle, vertical, CodeOf(bars->held));
}

// As long as the button is down, the step comes again and again.
void Repeat(HWND window, ScrollBars& bars) {
    bars.repeat = std::make_unique<QTimer>();
    QObject::connect(bars.repeat.get(), &QTimer::timeout, [window] { StepAgain(window); });
    bars.repeat->start(firstRepeatMs);
}

void Press(Window& window, ScrollBars& bars, bool vertical, POINT point) {
    const BarShape shape = ShapeOf(window, bars, vertical);
    const int along = Along(shape, vertical, point);
    if (!IsNeeded(bars.info[vertical])) return;
    bars.held = PartAt(shape, along);
    bars.isVertical = vertical;
    if (bars.held == BarPart::None) return;
    const HWND handle = window.handle;
    SetCapture(handle);
    Refresh(window);
    if (bars.held == BarPart::Thumb) {
        bars.grip = along - shape.thumb;
        bars.tracked = bars.info[vertical].nPos;
    } else {
        Repeat(handle, bars);
        Tell(handle, vertical, CodeOf(bars.held));
    }
}

void Drag(Window& window, ScrollBars& bars, POINT point) {
    const SCROLLINFO& info = bars.info[bars.isVertical];
    const BarShape shape = ShapeOf(window, bars, bars.isVertical);
    const int room = shape.length - 2 * shape.arrow - shape.thumbSize;
    const int place = std::clamp(Along(shape, bars.isVertical, point) - bars.grip - shape.arrow, 0, room);
    const int64_t steps = int64_t(LastPosition(info)) - info.nMin;
    const int position = info.nMin + static_cast<int>(room > 0 ? (place * steps + room / 2) / room : 0);
    if (std::exchange(bars.tracked, position) == position) return;
    Refresh(window);
    Tell(window.handle, bars.isVertical, SB_THUMBTRACK, position);
}

void Release(Window& window, ScrollBars& bars) {
    const HWND handle = window.handle;
    const bool wasThumb = std::exchange(bars.held, BarPart::None) == BarPart::Thumb;
    bars.repeat = nullptr;
    Refresh(window);
    ReleaseCapture();
    if (wasThumb) Tell(handle, bars.isVertical, SB_THUMBPOSITION, bars.tracked);
    Tell(handle, bars.isVertical, SB_ENDSCROLL);
}

RECT Stretch(const BarShape& shape, bool vertical, int from, int length) {
    RECT box = shape.area;
    if (vertical) {
        box.top += from;
        box.bottom = box.top + length;
    } else {
        box.left += from;
        box.right = box.left + length;
    }
    return box;
}

void PaintBar(const Window& window, const ScrollBars& bars, bool vertical, HDC dc) {
    const BarShape shape = ShapeOf(window, bars, vertical);
    const UINT state = IsNeeded(bars.info[vertical]) && IsUsable(window) ? 0U : UINT(DFCS_INACTIVE);
    const auto look = [&](BarPart part) {
        return state | (bars.held == part && bars.isVertical == vertical ? UINT(DFCS_PUSHED) : 0U);
    };
    FillRect(dc, shape.area, GetSysColorBrush(COLOR_3DLIGHT));
    DrawFrameControl(dc, Stretch(shape, vertical, 0, shape.arrow),
                     vertical ? FrameControl::ScrollUp : FrameControl::ScrollLeft, look(BarPart::LineUp));
    DrawFrameControl(dc, Stretch(shape, vertical, shape.length - shape.arrow, shape.arrow),
                     vertical ? FrameControl::ScrollDown : FrameControl::ScrollRight,
                     look(BarPart::LineDown));
    if (shape.thumbSize)
        DrawFrameControl(dc, Stretch(shape, vertical, shape.thumb, shape.thumbSize), FrameControl::PushButton,
                         0);
}

} // namespace

bool GetScrollInfo(HWND window, bool vertical, SCROLLINFO& info) {
    if (!(GetStyle(window) & StyleBit(vertical))) return false;
    info = StateOf<ScrollBars>(window)->info[vertical];
    return true;
}

void SetScrollInfo(HWND window, bool vertical, const SCROLLINFO& info, bool redraw, bool keepDisabled) {
    const auto bars = StateOf<ScrollBars>(window);
    if (!bars) return;
    SCROLLINFO& own = bars->info[vertical];
    own = info;
    own.nPos = std::clamp(own.nPos, own.nMin, LastPosition(own));
    if (!keepDisabled) ShowScrollBar(window, vertical, IsNeeded(own));
    const WindowPtr found = FindWindow(window);
    if (redraw && found && found->Has(StyleBit(vertical))) Refresh(*found);
}

void SetScrollPos(HWND window, bool vertical, int position, bool redraw) {
    const WindowPtr found = FindWindow(window);
    if (!found) return;
    SCROLLINFO& info = StateOf<ScrollBars>(window)->info[vertical];
    info.nPos = std::clamp(position, info.nMin, LastPosition(info));
    if (redraw) Refresh(*found);
}

void ShowScrollBar(HWND window, bool vertical, bool show) {
    const DWORD style = GetStyle(window), bit = StyleBit(vertical);
    if (((style & bit) != 0) != show) SetStyle(window, show ? style | bit : style & ~bit);
}

void SetScrollBarSize(HWND window, int thickness) {
    const WindowPtr found = FindWindow(window);
    if (!found) return;
    found->scrollBarSize = thickness;
    UpdateClient(*found);
}

int GetScrollBarSize(HWND window) {
    const WindowPtr found = FindWindow(window);
    return found ? found->scrollBarSize : 0;
}

void PaintScrollBars(HWND window, HDC windowDc) {
    const WindowPtr found = FindWindow(window);
    if (!found) return;
    const auto bars = StateOf<ScrollBars>(window);
    for (const bool vertical : {false, true}) {
        if (found->Has(StyleBit(vertical))) PaintBar(*found, *bars, vertical, windowDc);
    }
    if (!found->Has(WS_HSCROLL | WS_VSCROLL)) return;
    const RECT right = AreaOf(*found, true), lower = AreaOf(*found, false);
    FillRect(windowDc, {right.left, lower.top, right.right, lower.bottom}, GetSysColorBrush(COLOR_BTNFACE));
}

bool HandleScrollBarMouse(HWND window, UINT message, POINT inWindow) {
    const WindowPtr found = FindWindow(window);
    if (!found) return false;
    const auto bars = StateOf<ScrollBars>(window);
    const bool hasMouse = GetCapture() == window;
    if (bars->held != BarPart::None && hasMouse) {
        if (message == WM_LBUTTONUP) {
            Release(*found, *bars);
        } else if (message == WM_MOUSEMOVE && bars->held == BarPart::Thumb) {
            Drag(*found, *bars, inWindow);
        }
        return true;
    }
    bars->held = BarPart::None; // somebody took the mouse away
    bars->repeat = nullptr;
    if (hasMouse) return false;
    for (const bool vertical : {false, true}) {
        if (!found->Has(StyleBit(vertical)) || !AreaOf(*found, vertical).Contains(inWindow)) continue;
        if (message == WM_LBUTTONDOWN || message == WM_LBUTTONDBLCLK)
            Press(*found, *bars, vertical, inWindow);
        return true;
    }
    return false;
}

} // namespace plat
