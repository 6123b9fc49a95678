#include "engine/display/container/dialog_frame.h"

#include "engine/display/scale/device_scaler.h"
#include "platform/ui/drawing/handles.h"
#include "platform/ui/drawing/text.h"
#include "platform/ui/window/input.h"
#include "platform/ui/window/message.h"
#include "platform/ui/window/message_words.h"

namespace {

constexpr char dialogClass[] = "OzrDialog";

struct FrameState {
    std::function<void()> onClose;
    DialogFrameScale scale = 0;
};

bool DrawsItself(plat::HWND frame) {
    return plat::StateOf<FrameState>(frame)->scale > 0;
}

int Grown(int pixels, DialogFrameScale scale) {
    return DeviceScaler(scale, scale, scale).ScaleByFirstFactor(pixels);
}

plat::OwnedFont TitleFont(DialogFrameScale scale) {
    plat::LOGFONT font = plat::GetLogFont(plat::GetMessageFont());
    font.height = Grown(font.height, scale);
    return plat::OwnedFont(plat::CreateFontIndirect(font));
}

// All of the caption's right end, for a finger.
plat::RECT CloseBox(plat::HWND frame) {
    const plat::RECT inside = DialogFrameInside(frame);
    return {inside.right - 3 * inside.top / 2, 0, plat::GetClientRect(frame).right, inside.top};
}

void Paint(plat::HWND frame, plat::HDC dc) {
    const DialogFrameScale scale = plat::StateOf<FrameState>(frame)->scale;
    const int indent = Grown(4, scale), arm = Grown(5, scale);
    const plat::RECT inside = DialogFrameInside(frame), box = CloseBox(frame);
    const bool isOnTop = plat::IsWindowEnabled(frame);
    plat::FillRect(dc, plat::GetClientRect(frame),
                   plat::GetSysColorBrush(isOnTop ? plat::COLOR_HIGHLIGHT : plat::COLOR_BTNSHADOW));
    const plat::COLORREF ink = plat::GetSysColor(plat::COLOR_HIGHLIGHTTEXT);
    plat::RECT title{inside.left + indent, 0, box.left, inside.top};
    plat::SetTextColor(dc, ink);
    plat::SetBkMode(dc, plat::TRANSPARENT);
    const plat::SelectScope tools(dc, TitleFont(scale), plat::SolidPen(ink, Grown(2, scale)));
    plat::DrawText(dc, plat::GetWindowText(frame), title,
                   plat::DT_SINGLELINE | plat::DT_VCENTER | plat::DT_NOPREFIX | plat::DT_END_ELLIPSIS);
    const int x = (box.left + box.right) / 2, y = box.bottom / 2;
    for (const int side : {-arm, arm}) {
        plat::MoveToEx(dc, x - side, y - arm);
        plat::LineTo(dc, x + side, y + arm);
    }
}

plat::LRESULT FrameProc(plat::HWND frame, plat::UINT message, plat::WPARAM wParam, plat::LPARAM lParam) {
    const bool hitsBox = message == plat::WM_LBUTTONDOWN && DrawsItself(frame) &&
                         CloseBox(frame).Contains(plat::PointOf(lParam));
    if (message == plat::WM_CLOSE || hitsBox) return plat::StateOf<FrameState>(frame)->onClose(), 0;
    if (message == plat::WM_ERASEBKGND && DrawsItself(frame)) return Paint(frame, plat::DcOf(wParam)), 1;
    if (message == plat::WM_ENABLE || message == plat::WM_SETTEXT || message == plat::WM_SIZE)
        plat::InvalidateRect(frame, nullptr, true);
    return plat::DefWindowProc(frame, message, wParam, lParam);
}

} // namespace

plat::FrameEdges DialogFrameEdges(DialogFrameScale scale) {
    const plat::FrameEdges usual = plat::GetFrameEdges(plat::WS_CAPTION, 0);
    if (!scale) return usual;
    return {Grown(usual.left, scale), Grown(usual.top, scale), Grown(usual.right, scale),
            Grown(usual.bottom, scale)};
}

plat::HWND CreateDialogFrame(plat::HWND owner, const plat::RECT& place, DialogFrameScale scale,
                             std::function<void()> onClose) {
    if (!plat::GetClassProc(dialogClass))
        plat::RegisterClassEx({.lpfnWndProc = FrameProc,
                               .hCursor = plat::LoadCursor(plat::CursorKind::Arrow),
                               .hbrBackground = plat::GetSysColorBrush(plat::COLOR_BTNFACE),
                               .lpszClassName = dialogClass});
    const plat::DWORD style = scale ? 0 : plat::WS_POPUP | plat::WS_CAPTION | plat::WS_SYSMENU;
    const plat::HWND frame =
        plat::CreateWindowEx(0, dialogClass, u"Dialog", style | plat::WS_CLIPCHILDREN, place.left, place.top,
                             place.Width(), place.Height(), owner);
    if (frame) *plat::StateOf<FrameState>(frame) = {std::move(onClose), scale};
    return frame;
}

plat::RECT DialogFrameInside(plat::HWND frame) {
    const plat::RECT client = plat::GetClientRect(frame);
    if (!DrawsItself(frame)) return client;
    const plat::FrameEdges edges = DialogFrameEdges(plat::StateOf<FrameState>(frame)->scale);
    return {edges.left, edges.top, client.right - edges.right, client.bottom - edges.bottom};
}
