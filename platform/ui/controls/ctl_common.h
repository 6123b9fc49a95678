// What the system's own controls have in common: telling the parent, and painting in its colours.
#pragma once

#include "platform/ui/controls/controls.h"
#include "platform/ui/drawing/gdi.h"
#include "platform/ui/window/window.h"

namespace plat {

// The window procedures of the classes.
LRESULT ButtonProc(HWND window, UINT message, WPARAM wParam, LPARAM lParam);
LRESULT EditProc(HWND window, UINT message, WPARAM wParam, LPARAM lParam);
LRESULT ListBoxProc(HWND window, UINT message, WPARAM wParam, LPARAM lParam);
LRESULT ComboBoxProc(HWND window, UINT message, WPARAM wParam, LPARAM lParam);
LRESULT TabControlProc(HWND window, UINT message, WPARAM wParam, LPARAM lParam);

// WM_COMMAND to the parent. False when the control did not survive it.
bool TellParent(HWND control, int code);

// A handler can end the control it was called by: gives the focus and answers whether it still lives.
bool FocusOn(HWND control);

// Gives the mouse back if the control has it.
void LetMouseGo(HWND control);

// A measure of the control's look, as SetControlScale has made it.
int Scaled(HWND control, int pixels);

// Turns of the wheel as lines; what is less than a line counts with the next turn.
class WheelLines {
public:
    int Take(WPARAM wParam); // of WM_MOUSEWHEEL; above 0: away from the user

private:
    int rest_ = 0;
};

// The text the class was created with or last set to, as the window layer keeps it.
Text PlainWindowText(HWND control);

// One WM_PAINT: opens the context that came with it or the window's own, with the control's font and the
// colours that the parent wants.
class ControlPaint {
public:
    ControlPaint(HWND control, WPARAM wParam, UINT colorMessage, int backColor);
    ~ControlPaint();
    ControlPaint(const ControlPaint&) = delete;
    ControlPaint& operator=(const ControlPaint&) = delete;

    HDC Dc() const { return dc_; }
    const RECT& Client() const { return client_; }
    HBRUSH Background() const { return background_; }
    void FillBackground() { FillRect(dc_, client_, background_); }

private:
    HWND control_;
    PAINTSTRUCT paint_;
    HDC dc_;
    int saved_;
    RECT client_;
    HBRUSH background_ = nullptr;
};

// Measures texts in the control's font.
class ControlFont {
public:
    explicit ControlFont(HWND control);
    ~ControlFont();
    ControlFont(const ControlFont&) = delete;
    ControlFont& operator=(const ControlFont&) = delete;

    int Height() const;
    SIZE SizeOf(TextView text) const;
    HDC Dc() const { return dc_; }

private:
    HDC dc_;
};

} // namespace plat
