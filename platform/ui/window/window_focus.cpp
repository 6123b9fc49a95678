// Who has the keyboard, the mouse and the foreground. The layer decides alone; Qt only follows.
#include "platform/ui/accessibility/accessible.h"
#include "platform/ui/services/ime.h"
#include "platform/ui/window/returning_focus.h"
#include "platform/ui/window/window_tree.h"
#include "platform/ui/window/window_widget.h"

#include <QGuiApplication>
#include <QInputMethod>
#include <utility>

namespace plat {

namespace {

struct InputOwners {
    HWND focus, capture, active;
    unsigned focusChanges = 0;
    bool isReturning = false; // the focus that is being given
};
InputOwners owners;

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
