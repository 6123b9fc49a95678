#include "platform/ui/controls/ctl_common.h"

#include "platform/ui/drawing/text.h"
#include "platform/ui/services/system.h"

#include <algorithm>

namespace plat {

namespace {

struct ControlScale {
    double factor = 1;
};

} // namespace

void SetControlScale(HWND control, double factor) {
    if (const auto scale = StateOf<ControlScale>(control)) scale->factor = factor;
    InvalidateRect(control, nullptr, true);
}

int Scaled(HWND control, int pixels) {
    constexpr double largest = 32767;
    const auto scale = StateOf<ControlScale>(control);
    return static_cast<int>(std::clamp(pixels * (scale ? scale->factor : 1) + 0.5, 1.0, largest));
}

bool TellParent(HWND control, int code) {
    SendMessage(GetParent(control), WM_COMMAND, MAKEWPARAM(0, code), control.AsParam());
    return IsWindow(control);
}

bool FocusOn(HWND control) {
    SetFocus(control);
    return IsWindow(control);
}

void LetMouseGo(HWND control) {
    if (GetCapture() == control) ReleaseCapture();
}

int WheelLines::Take(WPARAM wParam) {
    constexpr int step = 120, linesPerStep = 3;
    rest_ += static_cast<int16_t>(HIWORD(wParam)) * linesPerStep;
    const int lines = rest_ / step;
    rest_ -= lines * step;
    return lines;
}

Text PlainWindowText(HWND control) {
    Text text;
    DefWindowProc(control, WM_GETTEXT, 0, reinterpret_cast<LPARAM>(&text));
    return text;
}

static HFONT FontOf(HWND control) {
    return reinterpret_cast<HFONT>(SendMessage(control, WM_GETFONT));
}

ControlPaint::ControlPaint(HWND control, WPARAM wParam, UINT colorMessage, int backColor)
    : control_(control),
      dc_(wParam ? reinterpret_cast<HDC>(wParam) : BeginPaint(control, paint_)),
      saved_(SaveDC(dc_)),
      client_(GetClientRect(control)) {
    SelectObject(dc_, FontOf(control));
    SetTextColor(dc_, GetSysColor(COLOR_WINDOWTEXT));
    SetBkColor(dc_, GetSysColor(backColor));
    background_ = reinterpret_cast<HBRUSH>(
        SendMessage(GetParent(control), colorMessage, reinterpret_cast<WPARAM>(dc_), control.AsParam()));
    if (!background_) background_ = GetSysColorBrush(backColor);
    if (!IsWindowEnabled(control)) SetTextColor(dc_, GetSysColor(COLOR_GRAYTEXT));
    SetBkMode(dc_, TRANSPARENT);
}

ControlPaint::~ControlPaint() {
    RestoreDC(dc_, saved_);
    if (paint_.hdc) EndPaint(control_, paint_);
}

ControlFont::ControlFont(HWND control) : dc_(CreateCompatibleDC(nullptr)) {
    SelectObject(dc_, FontOf(control));
}
ControlFont::~ControlFont() {
    DeleteDC(dc_);
}
int ControlFont::Height() const {
    return GetTextMetrics(dc_).height;
}
SIZE ControlFont::SizeOf(TextView text) const {
    return GetTextExtent(dc_, text);
}

} // namespace plat
