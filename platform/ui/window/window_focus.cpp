// Who has the keyboard, the mouse and the foreground. The layer decides alone; Qt only follows.
#include "platform/ui/accessibility/accessible.h"
#include "platform/ui/services/ime.h"
#include "platform/ui/window/returning_focus.h"
#include "platform/ui/window/window_tree.h"
#include "platform/ui/window/window_widget.h"

#include <QAbstractNativeEventFilter>
#include <QGuiApplication>
#include <QInputMethod>
#include <QWindow>
#include <memory>
#include <utility>
#include <xcb/xcb.h>

namespace plat {

namespace {

struct InputOwners {
    HWND focus, capture, active;
    unsigned focusChanges = 0;
    bool isReturning = false; // the focus that is being given
};
InputOwners owners;

// Qt takes a window for the active one as soon as it has asked the desktop for that. When the window goes
// again at once, the keys stay where they were, and nobody would tell Qt.
class HasteFilter : public QAbstractNativeEventFilter {
public:
    explicit HasteFilter(xcb_connection_t* server) : server_(server) {
        constexpr std::string_view name = "_NET_ACTIVE_WINDOW";
        const auto question = xcb_intern_atom(server, false, name.size(), name.data());
        const std::unique_ptr<xcb_intern_atom_reply_t, decltype(&std::free)> answer(
            xcb_intern_atom_reply(server, question, nullptr), std::free);
        if (answer) wish_ = answer->atom;
    }

private:
    bool nativeEventFilter(const QByteArray& type, void* message, qintptr* /*result*/) override {
        const auto& event = *static_cast<const xcb_client_message_event_t*>(message);
        if (type != "xcb_generic_event_t" || (event.response_type & 0x7F) != XCB_CLIENT_MESSAGE ||
            event.type != wish_)
            return false;
        // A tap beside a box has led the keys below it, and not every desktop lets it have them back.
        const QWindow* box = QGuiApplication::focusWindow() ? QGuiApplication::modalWindow() : nullptr;
        if (box && box->winId() == event.window)
            xcb_set_input_focus(server_, XCB_INPUT_FOCUS_PARENT, event.window, event.data.data32[1]);
        return true;
    }

    xcb_connection_t* server_;
    xcb_atom_t wish_ = XCB_ATOM_NONE;
};

void FollowFocus(WindowWidget& host) {
    // Another program's window keeps the foreground.
    const bool isInFront = QGuiApplication::applicationState() == Qt::ApplicationActive;
    if (isInFront && !host.isActiveWindow() && host.isVisible()) host.activateWindow();
    host.setFocus(Qt::OtherFocusReason);
}

// Tells the old window first, then the new one, unless the old one's handler moved the focus elsewhere.
void MoveFocus(HWND to) {
    if (owners.focus == to) return;
    if (owners.focus) LeaveInputMethod();
    if (owners.focus == to || (to && !IsWindow(to))) return; // handlers of the text that was left
    if (WindowWidget* host = HostOf(to)) host->nextFocus = {};
    const HWND from = std::exchange(owners.focus, to);
    const unsigned change = ++owners.focusChanges;
    SendMessage(from, WM_KILLFOCUS, to.id);
    if (change != owners.focusChanges || !to) return;
    if (WindowWidget* host = HostOf(to)) FollowFocus(*host);
    if (change != owners.focusChanges) return;
    SendMessage(to, WM_SETFOCUS, from.id);
    QGuiApplication::inputMethod()->update(Qt::ImQueryAll);
    AnnounceFocus(to);
}

} // namespace

void HoldQtBack() {
    const auto* x11 = qGuiApp->nativeInterface<QNativeInterface::QX11Application>();
    if (!x11 || !x11->connection()) return; // such as tests, on a screen that only Qt sees
    static HasteFilter filter(x11->connection());
    qApp->installNativeEventFilter(&filter);
}

void SetFocus(HWND window) {
    const WindowPtr found = FindWindow(window);
    if (window && (!found || found->isDying || !IsUsable(*found))) return;
    WindowWidget* host = HostOf(window);
    if (!host || !IsBlockedByModal(*host)) return MoveFocus(window);
    host->nextFocus = window; // it comes together with the keyboard
    host->setFocus(Qt::OtherFocusReason);
}

void ReturnFocus(HWND window) {
    if (!IsWindow(window)) return;
    const bool before = std::exchange(owners.isReturning, true);
    SetFocus(window);
    owners.isReturning = before;
}

bool IsFocusReturning() {
    return owners.isReturning;
}

HWND GetFocusToCome(HWND window) {
    const WindowWidget* host = HostOf(window);
    return owners.focus || !host ? owners.focus : host->lastFocus;
}

HWND GetFocus() {
    return owners.focus;
}

HWND GetActiveWindow() {
    return owners.active;
}

void SetActive(HWND top) {
    if (owners.active == top) return;
    const HWND old = std::exchange(owners.active, top);
    SendMessage(old, WM_ACTIVATE, 0, top.AsParam());
    if (owners.active == top) SendMessage(top, WM_ACTIVATE, 1, old.AsParam());
}

void SetCapture(HWND window) {
    const WindowPtr found = FindWindow(window);
    if (owners.capture == window || (window && (!found || found->isDying))) return;
    const HWND old = std::exchange(owners.capture, window);
    SendMessage(old, WM_CAPTURECHANGED, 0, window.AsParam());
}

void ReleaseCapture() {
    SetCapture({});
}
HWND GetCapture() {
    return owners.capture;
}

void ReleaseInputOf(Window& window) {
    if (const WindowPtr holder = FindWindow(owners.capture); holder && IsInside(holder.get(), window)) {
        ReleaseCapture();
    }
    if (const WindowPtr holder = FindWindow(owners.focus); holder && IsInside(holder.get(), window))
        MoveFocus({});
    if (owners.active == window.handle && window.isDying) owners.active = {};
}

// What the desktop tells may be old when its turn has come, so only what holds now counts.
void FollowKeyboard(Window& top) {
    WindowWidget& host = *top.host;
    const WindowPtr holder = FindWindow(owners.focus);
    const bool hasFocus = holder && &TopOf(*holder) == &top;
    const bool hasKeyboard = host.hasFocus() && host.isActiveWindow();
    if (hasKeyboard && hasFocus) return AnnounceFocus(owners.focus); // Qt has told of the host
    if (hasKeyboard == hasFocus) return;
    if (hasKeyboard) {
        return IsWindow(host.nextFocus) ? SetFocus(host.nextFocus)
                                        : ReturnFocus(std::exchange(host.lastFocus, HWND{}));
    }
    const HWND topLevel = top.handle, parent = GetParent(holder->handle);
    host.lastFocus = holder->handle;
    MoveFocus({});
    // The editor of a cell ends when it loses the focus, which then comes back to the grid.
    if (WindowWidget* left = HostOf(topLevel); left && !IsWindow(holder->handle)) left->lastFocus = parent;
}

} // namespace plat
