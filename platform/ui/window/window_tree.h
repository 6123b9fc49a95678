// The window layer's own view of its windows. Callers use window.h.
#pragma once

#include "platform/ui/services/system.h"
#include "platform/ui/window/message.h"
#include "platform/ui/window/window.h"

#include <QPoint>
#include <QRegion>
#include <map>

namespace plat {

class WindowWidget;

struct WindowClass {
    UINT style = 0;
    ProcRef procedure;
    HCURSOR cursor = nullptr;
    HBRUSH background = nullptr;
    std::string name;
};

struct Window {
    HWND handle;
    std::shared_ptr<const WindowClass> windowClass;
    DWORD style = 0, exStyle = 0;

    Window* parent = nullptr;      // null: a top-level window
    HWND owner;                    // of a top-level window
    std::vector<Window*> children; // top to bottom
    WindowWidget* host = nullptr;  // of a top-level window

    RECT place;  // in the parent's client area; of a top-level window: on the screen
    RECT client; // counted from the window's corner
    int scrollBarSize = GetSystemMetrics(SM_CXVSCROLL);

    Text text;
    HFONT font = nullptr;
    ProcRef procedure;
    std::map<std::string, void*, std::less<>> properties;
    std::map<std::type_index, std::shared_ptr<void>> states;

    QRegion update;          // client points that wait for WM_PAINT
    QRegion painting;        // what the running WM_PAINT was sent for
    bool erases = false;     // the background too
    bool isFrameOld = false; // edges and scroll bars wait
    bool redraws = true;     // WM_SETREDRAW
    bool isDying = false;

    bool Has(DWORD styleBits) const { return (style & styleBits) == styleBits; }
};
// Whoever runs one of the window's procedures holds it, so that it can be destroyed meanwhile.
using WindowPtr = std::shared_ptr<Window>;

WindowPtr FindWindow(HWND handle); // null: dead
inline Window& TopOf(Window& window) {
    Window* top = &window;
    while (top->parent) top = top->parent;
    return *top;
}
bool IsInside(const Window* window, const Window& ancestor); // or the same

void KillTimersOf(HWND window);

// Makes a window without telling anybody.
WindowPtr AddWindow(std::shared_ptr<const WindowClass> windowClass, DWORD style, DWORD exStyle,
                    Window* parent);

// Places. "Surface" is the picture that a top-level window and all below it share.
bool HasDesktopFrame(const Window& top);      // the desktop draws its caption and edges
QPoint CornerOnSurface(const Window& window); // of the whole window
QPoint ClientOnSurface(const Window& window); // of its client area
QPoint SurfaceOnScreen(const Window& top);    // where the surface's 0, 0 is on the screen
QRegion VisibleArea(const Window& window, bool client, bool withoutChildren); // on the surface
bool IsShown(const Window& window);                                           // with all its parents
bool IsUsable(const Window& window);                                          // enabled, with all its parents
RECT ClientInside(const Window& window);                                      // without edges and scroll bars
void UpdateClient(Window& window); // after a change of size or frame; sends WM_SIZE
void PlaceWindow(Window& window, const RECT& place, bool repaint);

// Invalid areas.
void InvalidateTree(Window& window, const QRegion& clientArea, bool erase);
void InvalidateAll(Window& window);                      // with its frame and its children
void InvalidateUnder(Window& window, const RECT& place); // what a window that left this place uncovers
void PaintTree(Window& top);
bool HasOldParts(const Window& window);

// Focus, capture and activation when a window goes, hides or cannot be used any more.
void ReleaseInputOf(Window& window);
void SetActive(HWND top);
void FollowKeyboard(Window& top); // the desktop has given it to the top-level window, or taken it away

QRect ToQRect(const RECT& r);
RECT FromQRect(const QRect& r);

} // namespace plat
