// Windows: classes, procedures, tree, place, state, focus and invalid areas. On the UI thread, unless a
// function says more.
#pragma once

#include "platform/base/types.h"

#include <functional>
#include <memory>
#include <typeindex>
#include <vector>

namespace plat {

using WNDPROC = std::function<LRESULT(HWND, UINT, WPARAM, LPARAM)>;
using ProcRef = std::shared_ptr<const WNDPROC>;

enum : DWORD {
    WS_POPUP = 0x80000000,
    WS_CHILD = 0x40000000,
    WS_VISIBLE = 0x10000000,
    WS_DISABLED = 0x08000000,
    WS_CLIPSIBLINGS = 0x04000000,
    WS_CLIPCHILDREN = 0x02000000,
    WS_CAPTION = 0x00C00000,
    WS_BORDER = 0x00800000,
    WS_DLGFRAME = 0x00400000,
    WS_VSCROLL = 0x00200000,
    WS_HSCROLL = 0x00100000,
    WS_SYSMENU = 0x00080000,
    WS_THICKFRAME = 0x00040000,
    WS_TABSTOP = 0x00010000, // no effect
};
enum : DWORD { WS_EX_TOOLWINDOW = 0x80, WS_EX_CLIENTEDGE = 0x200, WS_EX_STATICEDGE = 0x20000 };
enum : UINT { CS_VREDRAW = 1, CS_HREDRAW = 2, CS_DBLCLKS = 8 };

struct WNDCLASSEX {
    UINT style = 0;
    WNDPROC lpfnWndProc = nullptr; // null: DefWindowProc
    HCURSOR hCursor = nullptr;
    HBRUSH hbrBackground = nullptr;
    std::string lpszClassName = {};
};

bool RegisterClassEx(WNDCLASSEX windowClass);
ProcRef GetClassProc(std::string_view className); // null: unknown class

// Without WS_CHILD it makes a top-level window, which the parent's top-level window owns. One with WS_POPUP
// and without WS_CAPTION is an open list: it takes all mouse input. A press outside does nothing but hide it
// and send it WM_CLOSE; so does another window that opens.
HWND CreateWindowEx(DWORD exStyle, std::string_view className, TextView text, DWORD style, int x, int y,
                    int width, int height, HWND parent);
bool DestroyWindow(HWND window);
bool IsWindow(HWND window); // any thread

// Both return the old procedure: keep it and call it for the rest.
ProcRef SetWindowProc(HWND window, WNDPROC procedure);
ProcRef SetWindowProc(HWND window, ProcRef procedure);
LRESULT CallWindowProc(const ProcRef& procedure, HWND window, UINT message, WPARAM wParam, LPARAM lParam);
LRESULT DefWindowProc(HWND window, UINT message, WPARAM wParam, LPARAM lParam);

bool SetProp(HWND window, std::string_view name, void* value);
void* GetProp(HWND window, std::string_view name);
void RemoveProp(HWND window, std::string_view name);

// Use StateOf.
std::shared_ptr<void> StateOf(HWND window, std::type_index type, std::shared_ptr<void> (*make)());

// The window's own T, made when first asked for. It lives as long as the window or whoever still holds it.
// Null: no such window.
template <class T>
std::shared_ptr<T> StateOf(HWND window) {
    return std::static_pointer_cast<T>(StateOf(
        window, std::type_index(typeid(T)), []() -> std::shared_ptr<void> { return std::make_shared<T>(); }));
}

std::string GetClassName(HWND window);
DWORD GetStyle(HWND window);
// Frame bits take effect at once. Only ShowWindow and EnableWindow change WS_VISIBLE and WS_DISABLED.
void SetStyle(HWND window, DWORD style);
DWORD GetExStyle(HWND window);

void MoveWindow(HWND window, int x, int y, int width, int height, bool repaint);
enum : UINT {
    SWP_NOSIZE = 1,
    SWP_NOMOVE = 2,
    SWP_NOZORDER = 4,
    SWP_NOREDRAW = 8,
    SWP_NOACTIVATE = 16,
    SWP_SHOWWINDOW = 64,
    SWP_HIDEWINDOW = 128,
};
constexpr HWND HWND_TOP{0}, HWND_BOTTOM{1}; // for "after"
void SetWindowPos(HWND window, HWND after, int x, int y, int width, int height, UINT flags);
RECT GetWindowRect(HWND window);                 // on the screen
RECT GetClientRect(HWND window);                 // begins at 0, 0
POINT MapPoint(HWND from, HWND to, POINT point); // client points; no window: the screen
RECT MapRect(HWND from, HWND to, const RECT& rectangle);

void ShowWindow(HWND window, bool show);
bool IsWindowVisible(HWND window); // with all its parents
void EnableWindow(HWND window, bool on);
bool IsWindowEnabled(HWND window);

HWND GetParent(HWND window);             // of a top-level window: its owner
HWND GetTopLevel(HWND window);           // the window itself when it has no parent
std::vector<HWND> Children(HWND window); // top to bottom

void SetFocus(HWND window);
HWND GetFocus();
HWND GetActiveWindow();
void SetCapture(HWND window);
void ReleaseCapture();
HWND GetCapture();

void InvalidateRect(HWND window, const RECT* area, bool erase); // any thread; null: all
void UpdateWindow(HWND window);
enum : UINT {
    RDW_INVALIDATE = 1,
    RDW_ERASE = 4,
    RDW_ALLCHILDREN = 128,
    RDW_UPDATENOW = 256,
    RDW_FRAME = 1024
};
void RedrawWindow(HWND window, UINT flags);
void ScrollWindow(HWND window, int dx, int dy, bool moveChildren, bool invalidate, bool erase);

void SetWindowText(HWND window, TextView text);
Text GetWindowText(HWND window);

void SetTimer(HWND window, uintptr_t id, int milliseconds); // replaces the one with the same number
void KillTimer(HWND window, uintptr_t id);

// WM_DRAWITEM, lParam.
enum : int { ODA_DRAWENTIRE = 1, ODA_SELECT = 2, ODA_FOCUS = 4 };
enum : int { ODS_SELECTED = 1, ODS_DISABLED = 4, ODS_FOCUS = 16 };
struct DRAWITEMSTRUCT {
    int action = ODA_DRAWENTIRE;
    int state = 0;
    HDC dc = nullptr;
    RECT rect;
    HWND window;
};

// WM_NOTIFY, lParam.
struct NMHDR {
    HWND window;
    int code = 0;
};

} // namespace plat
