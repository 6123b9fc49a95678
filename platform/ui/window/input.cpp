// From one input to its messages, and what programs ask about keys, pointer and cursor.
#include "platform/ui/window/input.h"

#include "platform/ui/controls/scrollbar.h"
#include "platform/ui/services/ime.h"
#include "platform/ui/window/dispatcher.h"
#include "platform/ui/window/input_guard.h"
#include "platform/ui/window/input_queue.h"
#include "platform/ui/window/window_tree.h"
#include "platform/ui/window/window_widget.h"

#include <QCursor>
#include <QEventLoop>
#include <QPointer>
#include <QTimer>
#include <array>
#include <cstdlib>
#include <optional>
#include <utility>

namespace plat {

struct Cursor {
    CursorKind kind;
};

namespace {

struct InputState {
    HeldKeys held;
    const Input* current = nullptr; // being handled
    bool dropsCharacters = false;   // of the key being handled
    HWND lastPress;                 // a double click needs the same window twice
    HWND pressedPage;               // around that window
    uint64_t press = 0;             // the number of the last one that a window has got
    QPointer<WindowWidget> pointerHost;
    HCURSOR cursor = nullptr;
    std::optional<QPoint> testPointer;
};
InputState state;

class Handling {
public:
    explicit Handling(const Input& input) : before_(std::exchange(state.current, &input)) {
        state.held = input.held;
    }
    ~Handling() { state.current = before_; }
    Handling(const Handling&) = delete;
    Handling& operator=(const Handling&) = delete;

private:
    const Input* before_;
};

WPARAM MouseFlags(const HeldKeys& held) {
    return held.left * MK_LBUTTON | held.right * MK_RBUTTON | held.middle * MK_MBUTTON |
           held.shift * MK_SHIFT | held.control * MK_CONTROL;
}

struct Target {
    WindowPtr window;
    bool isInClient = true;
};

// The topmost visible and enabled window at a point of the surface.
Target WindowAt(Window& window, QPoint place, bool isDisabledToo = false) {
    const QPoint corner = CornerOnSurface(window);
    if (!ToQRect(window.client).translated(corner).contains(place)) return {FindWindow(window.handle), false};
    const QPoint inside = place - ClientOnSurface(window);
    for (Window* child : window.children) {
        const bool counts = child->Has(WS_VISIBLE) && (isDisabledToo || !child->Has(WS_DISABLED));
        if (counts && ToQRect(child->place).contains(inside)) return WindowAt(*child, place, isDisabledToo);
    }
    return {FindWindow(window.handle), true};
}

bool TakesInput(Window& window) {
    const Window& top = TopOf(window);
    return top.host && !top.Has(WS_DISABLED) && !IsBlockedByModal(*top.host);
}

UINT MouseMessage(const Input& input, const Window& target) {
    if (input.kind == Input::Move) return WM_MOUSEMOVE;
    constexpr UINT downMessages[] = {0, WM_LBUTTONDOWN, WM_RBUTTONDOWN, WM_MBUTTONDOWN};
    const UINT down = downMessages[input.button];
    if (input.kind == Input::Release) return down + 1;
    const bool isDouble = input.kind == Input::DoubleClick && (target.windowClass->style & CS_DBLCLKS) &&
                          state.lastPress == target.handle;
    return isDouble ? down + 2 : down;
}

Target TargetUnder(Window& top, QPoint place, bool isDisabledToo = false) {
    const QRect surface(QPoint(0, 0), QSize(top.place.Width(), top.place.Height()));
    return surface.contains(place) ? WindowAt(top, place, isDisabledToo) : Target{};
}

Target MouseTarget(Window& top, const Input& input) {
    const WindowPtr holder = input.kind == Input::Wheel ? nullptr : FindWindow(GetCapture());
    return holder ? Target{holder, true} : TargetUnder(top, input.place);
}

// The second of two quick taps was not meant for what the first one has opened, or laid bare.
bool ComesTooLate(const Input& input) {
    if (input.kind != Input::DoubleClick || !state.pressedPage) return false;
    const WindowPtr page = FindWindow(state.pressedPage);
    return !page || !IsShown(*page) || !TakesInput(*page);
}

// While it waited, what lay under the finger may have gone, or something else come to lie there. What the
// input before has enabled counts, as it does for keys.
bool HasLostItsPlace(WindowWidget& host, const Input& input) {
    const HWND now = WindowUnder(host, input.place);
    return now != input.pressed && now != input.touched;
}

// A script would take it for a part of the stroke before.
bool GoesOnWithDroppedPress(const Input& input) {
    const HeldKeys& held = input.held;
    const bool isDrag = input.kind == Input::Move && (held.left || held.right || held.middle);
    return (isDrag || input.kind == Input::Release) && input.press != state.press && !GetCapture();
}

// In the client area of a window that may belong to another top-level window.
QPoint PointIn(const Window& target, Window& top, const Input& input) {
    Window& other = TopOf(const_cast<Window&>(target));
    const QPoint shift = &other == &top ? QPoint() : SurfaceOnScreen(top) - SurfaceOnScreen(other);
    return input.place + shift - ClientOnSurface(target);
}

bool DoesNoMoreThanClose(WindowWidget& host, const Input& press) {
    if (!press.closedList) return false;
    SendMessage(press.closedList, WM_CLOSE);
    const InputGuard* guard = host.Queue().Guard();
    const bool isOnField = press.pressed == press.touched && guard && guard->LeadsTyping(press);
    return press.button != 1 || !isOnField;
}

void DispatchMouse(WindowWidget& host, const Input& input) {
    const WindowPtr top = FindWindow(host.Top());
    if (!top) return;
    state.pointerHost = &host;
    const Target target = MouseTarget(*top, input);
    const bool isPress = input.IsPress();
    if (DoesNoMoreThanClose(host, input)) return;
    if (!target.window || !TakesInput(*target.window)) return;
    const HWND handle = target.window->handle;
    if (input.kind == Input::Wheel) {
        SendMessage(handle, WM_MOUSEWHEEL, MouseFlags(input.held) | MAKEWPARAM(0, input.wheel),
                    MAKELPARAM(input.screen.x(), input.screen.y()));
        return;
    }

    if (ComesTooLate(input) || (isPress && HasLostItsPlace(host, input)) || GoesOnWithDroppedPress(input))
        return;
    const UINT message = MouseMessage(input, *target.window);
    if (isPress) {
        state.lastPress = handle;
        state.press = input.number;
        state.pressedPage = target.window->parent ? target.window->parent->handle : handle;
    }
    const QPoint point = PointIn(*target.window, *top, input);
    const bool isForBars = !target.isInClient || GetCapture() == handle;
    if (isForBars && (target.window->style & (WS_HSCROLL | WS_VSCROLL))) {
        const RECT& client = target.window->client;
        if (HandleScrollBarMouse(handle, message, {point.x() + client.left, point.y() + client.top})) return;
    }
    if (!target.isInClient) return;
    if (input.kind == Input::Move && GetCapture() != handle) {
        SendMessage(handle, WM_SETCURSOR, handle.id, MAKELPARAM(HTCLIENT, WM_MOUSEMOVE));
    }
    SendMessage(handle, message, MouseFlags(input.held), MAKELPARAM(point.x(), point.y()));
}

UINT KeyMessage(const Input& input) {
    const bool isSystem =
        (input.held.alt && !input.held.control) || input.virtualKey == VK_MENU || input.virtualKey == VK_F10;
    if (input.kind == Input::KeyDown) return isSystem ? WM_SYSKEYDOWN : WM_KEYDOWN;
    return isSystem ? WM_SYSKEYUP : WM_KEYUP;
}

HWND KeyTarget(const WindowWidget& host) {
    return GetFocus() ? GetFocus() : host.Top();
}

// The characters follow to the same window, whatever it did with the key.
void SendKey(HWND window, const Input& input) {
    const UINT message = KeyMessage(input);
    const bool before = std::exchange(state.dropsCharacters, false);
    if (input.virtualKey) SendMessage(window, message, static_cast<WPARAM>(input.virtualKey), input.keyData);
    if (std::exchange(state.dropsCharacters, before) || message != WM_KEYDOWN) return;
    for (const char16_t character : input.characters) SendMessage(window, WM_CHAR, character, input.keyData);
}

constexpr std::array<Qt::CursorShape, 10> shapes = {
    Qt::ArrowCursor,   Qt::IBeamCursor,   Qt::WaitCursor,      Qt::CrossCursor,     Qt::SizeAllCursor,
    Qt::SizeHorCursor, Qt::SizeVerCursor, Qt::SizeFDiagCursor, Qt::SizeBDiagCursor, Qt::PointingHandCursor,
};

} // namespace

HWND WindowUnder(WindowWidget& host, QPoint place, bool isDisabledToo) {
    const WindowPtr top = FindWindow(host.Top());
    const Target target = top ? TargetUnder(*top, place, isDisabledToo) : Target{};
    return target.window ? target.window->handle : HWND{};
}

void DispatchInput(WindowWidget& host, const Input& input) {
    const Handling handling(input);
    const WindowPtr top = FindWindow(host.Top());
    const WindowPtr target = FindWindow(KeyTarget(host));
    if (!top || !target) return;
    if (input.kind == Input::KeyDown || input.kind == Input::Press) OnOtherInput();
    switch (input.kind) {
    case Input::KeyDown:
    case Input::KeyUp:
        if (TakesInput(*target)) SendKey(target->handle, input);
        break;
    case Input::InputMethod:
        if (TakesInput(*target)) HandleImeEvent(top->handle, *input.composition, input.heard);
        break;
    case Input::Activated: SetActive(top->handle); break;
    case Input::Deactivated:
        PutBackVanished(top->handle, input.heard); // the loss of the focus is not told if it is back already
        if (GetActiveWindow() == top->handle) SetActive({});
        break;
    case Input::GotFocus:
    case Input::LostFocus: FollowKeyboard(*top); break;
    case Input::Dismissed:
    case Input::Close: SendMessage(top->handle, WM_CLOSE); break;
    default: DispatchMouse(host, input);
    }
}

bool IsKeyDown(int virtualKey) {
    switch (virtualKey) {
    case VK_SHIFT: return state.held.shift;
    case VK_CONTROL: return state.held.control;
    case VK_MENU: return state.held.alt;
    case VK_LBUTTON: return state.held.left;
    case VK_RBUTTON: return state.held.right;
    case VK_MBUTTON: return state.held.middle;
    default: return false;
    }
}

void SetTestPointer(QPoint screen) {
    state.testPointer = screen;
}

POINT GetCursorPos() {
    QPoint place = state.testPointer.value_or(QCursor::pos());
    if (!state.testPointer && state.pointerHost)
        place = (QPointF(place) * state.pointerHost->Ratio()).toPoint();
    if (state.current && state.current->IsMouse()) place = state.current->screen;
    return {place.x(), place.y()};
}

int64_t MillisecondsSincePress() {
    return state.current ? state.current->sincePress : 0;
}

HCURSOR LoadCursor(CursorKind kind) {
    static std::array<Cursor, shapes.size()> cursors = [] {
        std::array<Cursor, shapes.size()> all{};
        for (size_t i = 0; i < all.size(); ++i) all[i].kind = static_cast<CursorKind>(i);
        return all;
    }();
    return &cursors[static_cast<size_t>(kind)];
}

CursorKind KindOf(HCURSOR cursor) {
    return cursor ? cursor->kind : CursorKind::Arrow;
}

void SetCursor(HCURSOR cursor) {
    state.cursor = cursor;
    const Qt::CursorShape shape = cursor ? shapes[static_cast<size_t>(cursor->kind)] : Qt::BlankCursor;
    if (state.pointerHost && state.pointerHost->cursor().shape() != shape)
        state.pointerHost->setCursor(shape);
}

HCURSOR GetCursor() {
    return state.cursor;
}

int RecognizeGesture(HWND window, POINT client) {
    constexpr int holdMs = 500, slack = 4;
    WindowWidget* host = HostOf(window);
    if (!host || !state.held.left) return 0;

    const QPointer<WindowWidget> alive(host);
    const POINT screen = MapPoint(window, HWND{}, client);
    bool isHeld = true;
    QEventLoop loop;
    host->Queue().HoldBack([&](const Input& input) {
        const QPoint moved = input.screen - QPoint(screen.x, screen.y);
        const bool ends =
            input.kind == Input::Release ||
            (input.kind == Input::Move && (std::abs(moved.x()) > slack || std::abs(moved.y()) > slack));
        if (!ends) return;
        isHeld = false;
        loop.quit();
    });
    if (isHeld) {
        Dispatcher::WakeNestedLoop();
        QTimer::singleShot(holdMs, &loop, &QEventLoop::quit);
        loop.exec();
    }
    if (!alive) return 0;
    host->Queue().GoOn();
    return isHeld && IsWindow(window) ? GESTURE_HOLD : 0;
}

TextView CharactersOfKey() {
    const bool isKey = state.current && state.current->kind == Input::KeyDown && !state.dropsCharacters;
    return isKey ? TextView(state.current->characters) : TextView();
}

void DropCharacters() {
    state.dropsCharacters = true;
}

} // namespace plat
