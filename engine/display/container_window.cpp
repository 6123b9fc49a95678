#include "engine/display/container_window.h"

#include "platform/ui/drawing/handles.h"
#include "platform/ui/window/message_words.h"

namespace {

// Painted on a bitmap first, unless that would be huge.
void Paint(OzrDisplayObjectBase& container, plat::HDC target, const plat::RECT& area) {
    constexpr int64_t largest = 4'000'000;
    const auto paint = [&](plat::HDC dc) {
        container.PaintBackground(dc);
        container.PaintWindowlessChildren(dc);
    };
    if (!target) return;
    if (area.IsEmpty() || int64_t(area.Width()) * area.Height() >= largest) return paint(target);
    const plat::MemoryDc memory(target, {area.Width(), area.Height()});
    plat::SetViewportOrg(memory, {-area.left, -area.top});
    paint(memory);
    plat::SetViewportOrg(memory, {});
    plat::BitBlt(target, area.left, area.top, area.Width(), area.Height(), memory, 0, 0, plat::SRCCOPY);
}

void Paint(OzrDisplayObjectBase& container, plat::HDC given) {
    if (given) return Paint(container, given, plat::GetClientRect(container.GetWindowHandle()));
    const plat::PaintScope paint(container.GetWindowHandle());
    Paint(container, paint, paint.Area());
}

} // namespace

std::optional<plat::LRESULT> HandleContainerMessage(OzrDisplayObjectBase& container, plat::UINT message,
                                                    plat::WPARAM wParam, plat::LPARAM lParam) {
    switch (message) {
    case plat::WM_PAINT: Paint(container, plat::DcOf(wParam)); return 1;
    case plat::WM_ERASEBKGND: return 1; // painted with the rest
    case plat::WM_PRINTCLIENT:
        plat::SendMessage(container.GetWindowHandle(), plat::WM_PAINT, wParam, lParam);
        return {};
    case plat::WM_COMMAND:
        plat::SendMessage(plat::HWND::FromParam(lParam), WM_OWN_COMMAND, wParam, lParam);
        return 0;
    case plat::WM_NOTIFY:
        plat::SendMessage(plat::NoticeOf(lParam).window, WM_OWN_NOTIFY, wParam, lParam);
        return {};
    case plat::WM_DRAWITEM: {
        const plat::HWND item = plat::DrawItemOf(lParam).window;
        if (!OzrDisplayObjectBase::OfWindow(item)) return {};
        plat::SendMessage(item, WM_OWN_DRAWITEM, wParam, lParam);
        return 1;
    }
    case plat::WM_CTLCOLOREDIT:
    case plat::WM_CTLCOLORLISTBOX:
    case plat::WM_CTLCOLORBTN:
    case plat::WM_CTLCOLORDLG:
    case plat::WM_CTLCOLORSTATIC:
        if (const plat::HBRUSH brush =
                container.OnCtlColor(message, plat::DcOf(wParam), plat::HWND::FromParam(lParam)))
            return plat::AsResult(brush);
        return {};
    default: return {};
    }
}
