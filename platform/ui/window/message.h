// Messages to windows: sending, posting, pumping, and their numbers.
#pragma once

#include "platform/base/types.h"

#include <functional>

namespace plat {

// From another thread it waits until the UI thread has answered.
LRESULT SendMessage(HWND window, UINT message, WPARAM wParam = 0, LPARAM lParam = 0);

// From any thread; in order. False when the window is gone or 10,000 messages wait.
bool PostMessage(HWND window, UINT message, WPARAM wParam = 0, LPARAM lParam = 0);

// Handles messages, timers and paints for that time.
void PumpMessages(int milliseconds);

// Waits until the UI thread has run it; runs it at once when already there. What it throws is thrown here,
// and std::exception when the application has ended.
void RunOnUiThread(std::function<void()> work);
bool IsUiThread();

enum : UINT {
    WM_CREATE = 1, // to the class procedure, when the window has its place and text
    WM_DESTROY = 2,
    WM_MOVE = 3,
    WM_SIZE = 5,
    WM_ACTIVATE = 6,
    WM_SETFOCUS = 7,
    WM_KILLFOCUS = 8,
    WM_ENABLE = 10,    // wParam: on
    WM_SETREDRAW = 11, // wParam: on
    WM_SETTEXT = 12,   // lParam: const Text*
    WM_GETTEXT = 13,   // lParam: Text*
    WM_GETTEXTLENGTH = 14,
    WM_PAINT = 15,
    WM_CLOSE = 16,
    WM_ERASEBKGND = 20,
    WM_SHOWWINDOW = 24, // wParam: shown
    WM_STYLECHANGED = 25,
    WM_CAPTURECHANGED = 26, // lParam: the window that has the mouse now
    WM_SETCURSOR = 32,
    WM_DRAWITEM = 43,
    WM_SETFONT = 48, // wParam: HFONT, lParam: redraw
    WM_GETFONT = 49,
    WM_NOTIFY = 78,
    WM_CONTEXTMENU = 123,
    WM_KEYDOWN = 256,
    WM_KEYUP = 257,
    WM_CHAR = 258,
    WM_SYSKEYDOWN = 260,
    WM_SYSKEYUP = 261,
    WM_IME_STARTCOMPOSITION = 269,
    WM_IME_ENDCOMPOSITION = 270,
    WM_IME_COMPOSITION = 271,
    WM_COMMAND = 273,
    WM_TIMER = 275,
    WM_HSCROLL = 276,
    WM_VSCROLL = 277,
    WM_CTLCOLOREDIT = 0x133,
    WM_CTLCOLORLISTBOX = 0x134,
    WM_CTLCOLORBTN = 0x135,
    WM_CTLCOLORDLG = 0x136,
    WM_CTLCOLORSCROLLBAR = 0x137,
    WM_CTLCOLORSTATIC = 0x138,
    WM_MOUSEMOVE = 512,
    WM_LBUTTONDOWN = 513,
    WM_LBUTTONUP = 514,
    WM_LBUTTONDBLCLK = 515,
    WM_RBUTTONDOWN = 516,
    WM_RBUTTONUP = 517,
    WM_RBUTTONDBLCLK = 518,
    WM_MBUTTONDOWN = 519,
    WM_MBUTTONUP = 520,
    WM_MBUTTONDBLCLK = 521,
    WM_MOUSEWHEEL = 522, // high word of wParam: 120 for each step away from the user; lParam: screen point
    WM_IME_CHAR = 646,
    WM_IME_QUERY = 647, // wParam: Qt::InputMethodQuery, lParam: QVariant*; 1 when the window answered
    WM_CUT = 768,
    WM_COPY = 769,
    WM_PASTE = 770,
    WM_CLEAR = 771,
    WM_UNDO = 772,
    WM_PRINTCLIENT = 792,
    WM_USER = 1024,
};

constexpr LPARAM GCS_COMPSTR = 8;      // WM_IME_COMPOSITION: the unfinished text changed
constexpr LPARAM GCS_RESULTSTR = 2048; // WM_IME_COMPOSITION: there is a finished text

// Mouse messages, wParam.
enum : WPARAM { MK_LBUTTON = 1, MK_RBUTTON = 2, MK_SHIFT = 4, MK_CONTROL = 8, MK_MBUTTON = 16 };

constexpr int HTCLIENT = 1; // WM_SETCURSOR, low word of lParam

} // namespace plat
