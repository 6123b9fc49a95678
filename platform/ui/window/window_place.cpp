// Where windows are, what of them shows, and what happens when that changes.
#include "platform/ui/window/window_tree.h"
#include "platform/ui/window/window_widget.h"

#include <algorithm>
#include <utility>

namespace plat {

namespace {

FrameEdges DesktopEdges(const Window& top) {
    return HasDesktopFrame(top) ? GetFrameEdges(WS_CAPTION, 0) : FrameEdges{};
}

QRect AreaOnSurface(const Window& window, bool client) {
    const QPoint corner = CornerOnSurface(window);
    if (!client) return QRect(corner, QSize(window.place.Width(), window.place.Height()));
    return ToQRect(window.client).translated(corner);
}

// Pixels of an area that only grew stay; the rest is to be painted.
void InvalidateAfterSize(Window& window, const RECT& oldClient) {
    const bool all =
        (window.client.Width() != oldClient.Width() && (window.windowClass->style & CS_HREDRAW)) ||
        (window.client.Height() != oldClient.Height() && (window.windowClass->style & CS_VREDRAW)) ||
        window.client.left != oldClient.left || window.client.top != oldClient.top;
    const QRegion now(0, 0, window.client.Width(), window.client.Height());
    const QRegion kept = all ? QRegion() : QRegion(0, 0, oldClient.Width(), oldClient.Height());
    InvalidateTree(window, now - kept, true);
}

void MoveInOrder(Window& window, HWND after) {
    if (!window.parent) return;
    auto& siblings = window.parent->children;
    std::erase(siblings, &window);
    auto place = after == HWND_TOP ? siblings.begin() : siblings.end();
    if (after != HWND_TOP && after != HWND_BOTTOM) {
        place = std::find_if(siblings.begin(), siblings.end(),
                             [&](const Window* w) { return w->handle == after; });
        if (place != siblings.end()) ++place;
    }
    siblings.insert(place, &window);
}

} // namespace

QRect ToQRect(const RECT& r) {
    return QRect(r.left, r.top, r.right - r.left, r.bottom - r.top);
}
RECT FromQRect(const QRect& r) {
    return {r.left(), r.top(), r.left() + r.width(), r.top() + r.height()};
}

bool HasDesktopFrame(const Window& top) {
    return !top.parent && top.Has(WS_CAPTION);
}

QPoint CornerOnSurface(const Window& window) {
    if (window.parent) return ClientOnSurface(*window.parent) + QPoint(window.place.left, window.place.top);
    const FrameEdges edges = DesktopEdges(window);
    return QPoint(-edges.left, -edges.top);
}

QPoint ClientOnSurface(const Window& window) {
    return CornerOnSurface(window) + QPoint(window.client.left, window.client.top);
}

QPoint SurfaceOnScreen(const Window& top) {
    if (top.host && top.host->IsEmbedded()) return top.host->PlaceOnScreen();
    return QPoint(top.place.left, top.place.top) - CornerOnSurface(top);
}

bool IsShown(const Window& window) {
    for (const Window* w = &window; w; w = w->parent) {
        if (!w->Has(WS_VISIBLE)) return false;
    }
    return true;
}

bool IsUsable(const Window& window) {
    for (const Window* w = &window; w; w = w->parent) {
        if (w->Has(WS_DISABLED)) return false;
    }
    return true;
}

QRegion VisibleArea(const Window& window, bool client, bool withoutChildren) {
    if (!IsShown(window)) return {};
    QRegion area(AreaOnSurface(window, client));
    if (withoutChildren) {
        const QPoint origin = ClientOnSurface(window);
        for (const Window* child : window.children) {
            if (child->Has(WS_VISIBLE)) area -= ToQRect(child->place).translated(origin);
        }
    }
    for (const Window* w = &window; w->parent; w = w->parent) {
        area &= AreaOnSurface(*w->parent, true);
        const QPoint origin = ClientOnSurface(*w->parent);
        const QRect box = area.boundingRect();
        for (const Window* sibling : w->parent->children) {
            if (sibling == w) break;
            const QRect place = ToQRect(sibling->place).translated(origin);
            if (sibling->Has(WS_VISIBLE) && place.intersects(box)) area -= place;
        }
    }
    return area;
}

RECT ClientInside(const Window& window) {
    const FrameEdges edges = GetFrameEdges(window.style, window.exStyle);
    RECT client{edges.left, edges.top, window.place.Width() - edges.right,
                window.place.Height() - edges.bottom};
    if (window.style & WS_VSCROLL) client.right -= window.scrollBarSize;
    if (window.style & WS_HSCROLL) client.bottom -= window.scrollBarSize;
    client.right = std::max(client.left, client.right);
    client.bottom = std::max(client.top, client.bottom);
    return client;
}

void UpdateClient(Window& window) {
    const RECT old = std::exchange(window.client, ClientInside(window));
    window.isFrameOld = true;
    if (window.host) window.host->FitSurface();
    if (window.client == old) {
        if (Window& top = TopOf(window); top.host) top.host->SchedulePaint();
        return;
    }
    InvalidateAfterSize(window, old);
    if (window.client.Width() != old.Width() || window.client.Height() != old.Height()) {
        SendMessage(window.handle, WM_SIZE, 0, MAKELPARAM(window.client.Width(), window.client.Height()));
    }
}

void PlaceWindow(Window& window, const RECT& place, bool repaint) {
    const RECT old = window.place;
    if (place == old) return;
    const bool isMoved = place.left != old.left || place.top != old.top;
    const bool isSized = place.Width() != old.Width() || place.Height() != old.Height();
    window.place = place;
    if (window.parent && repaint && IsShown(window)) {
        if (isMoved) InvalidateAll(window);
        InvalidateTree(*window.parent, QRegion(ToQRect(old)) - ToQRect(place), true);
    }
    if (window.host) window.host->FollowWindow();
    if (isMoved) {
        const QPoint client(place.left + window.client.left, place.top + window.client.top);
        SendMessage(window.handle, WM_MOVE, 0, MAKELPARAM(client.x(), client.y()));
    }
    if (isSized && !window.isDying) UpdateClient(window);
}

void MoveWindow(HWND window, int x, int y, int width, int height, bool repaint) {
    const WindowPtr found = FindWindow(window);
    if (found) PlaceWindow(*found, {x, y, x + std::max(width, 0), y + std::max(height, 0)}, repaint);
}

void SetWindowPos(HWND window, HWND after, int x, int y, int width, int height, UINT flags) {
    const WindowPtr found = FindWindow(window);
    if (!found) return;
    if (!(flags & SWP_NOZORDER)) {
        MoveInOrder(*found, after);
        if (!(flags & SWP_NOREDRAW) && found->parent && IsShown(*found))
            InvalidateUnder(*found->parent, found->place);
        if (found->host && after == HWND_TOP && found->Has(WS_VISIBLE)) found->host->raise();
    }
    RECT place = found->place;
    if (flags & SWP_NOMOVE) {
        x = place.left;
        y = place.top;
    }
    if (flags & SWP_NOSIZE) {
        width = place.Width();
        height = place.Height();
    }
    PlaceWindow(*found, {x, y, x + std::max(width, 0), y + std::max(height, 0)}, !(flags & SWP_NOREDRAW));
    if (found->host) found->host->setAttribute(Qt::WA_ShowWithoutActivating, flags & SWP_NOACTIVATE);
    if (flags & SWP_SHOWWINDOW) ShowWindow(window, true);
    if (flags & SWP_HIDEWINDOW) ShowWindow(window, false);
}

RECT GetWindowRect(HWND window) {
    const WindowPtr found = FindWindow(window);
    if (!found) return {};
    const QPoint corner = SurfaceOnScreen(TopOf(*found)) + CornerOnSurface(*found);
    return {corner.x(), corner.y(), corner.x() + found->place.Width(), corner.y() + found->place.Height()};
}

RECT GetClientRect(HWND window) {
    const WindowPtr found = FindWindow(window);
    return found ? RECT{0, 0, found->client.Width(), found->client.Height()} : RECT{};
}

POINT MapPoint(HWND from, HWND to, POINT point) {
    const auto origin = [](HWND handle) {
        const WindowPtr window = FindWindow(handle);
        return window ? SurfaceOnScreen(TopOf(*window)) + ClientOnSurface(*window) : QPoint();
    };
    const QPoint shift = origin(from) - origin(to);
    return {point.x + shift.x(), point.y + shift.y()};
}

RECT MapRect(HWND from, HWND to, const RECT& rectangle) {
    const POINT shift = MapPoint(from, to, {0, 0});
    return rectangle.MovedBy(shift.x, shift.y);
}

void ShowWindow(HWND window, bool show) {
    const WindowPtr found = FindWindow(window);
    if (!found || found->isDying || found->Has(WS_VISIBLE) == show) return;
    if (!show) ReleaseInputOf(*found);
    found->style = show ? found->style | WS_VISIBLE : found->style & ~WS_VISIBLE;
    SendMessage(window, WM_SHOWWINDOW, show);
    if (found->host) found->host->Show(show);
    if (show) {
        InvalidateAll(*found);
    } else if (found->parent && IsShown(*found->parent)) {
        InvalidateUnder(*found->parent, found->place);
    }
}

bool IsWindowVisible(HWND window) {
    const WindowPtr found = FindWindow(window);
    return found && IsShown(*found);
}

void EnableWindow(HWND window, bool on) {
    const WindowPtr found = FindWindow(window);
    if (!found || found->Has(WS_DISABLED) == !on) return;
    found->style = on ? found->style & ~WS_DISABLED : found->style | WS_DISABLED;
    // The windows inside a disabled top-level window wait for it: their focus stays, but no release of the
    // mouse reaches them.
    if (!on) found->parent ? ReleaseInputOf(*found) : ReleaseCapture();
    SendMessage(window, WM_ENABLE, on);
    RedrawWindow(window, RDW_FRAME | RDW_INVALIDATE | RDW_ERASE); // scroll bars turn grey, too
}

bool IsWindowEnabled(HWND window) {
    const WindowPtr found = FindWindow(window);
    return found && !found->Has(WS_DISABLED);
}

} // namespace plat
