#include "engine/display/container_window.h"

#include "platform/ui/message.h"

namespace {

// Painted on a bitmap first, unless that would be huge.
class ContainerPaint {
public:
    ContainerPaint(plat::HWND window, plat::WPARAM given) : window_(window) {
        size_ = plat::GetClientRect(window);
        target_ = given ? reinterpret_cast<plat::HDC>(given) : plat::BeginPaint(window, paint_);
        area_ = given ? size_ : paint_.rcPaint;
        constexpr int64_t largest = 4'000'000;
        if (!target_ || area_.IsEmpty() || int64_t(area_.Width()) * area_.Height() >= largest) return;
        memory_ = plat::CreateCompatibleDC(target_);
        bitmap_ = plat::CreateCompatibleBitmap(target_, area_.Width(), area_.Height());
        plat::SelectObject(memory_, bitmap_);
        plat::SetViewportOrg(memory_, {-area_.left, -area_.top});
    }
    ~ContainerPaint() {
        if (memory_) {
            plat::SetViewportOrg(memory_, {});
            plat::BitBlt(target_, area_.left, area_.top, area_.Width(), area_.Height(), memory_, 0, 0,
                         plat::SRCCOPY);
            plat::DeleteDC(memory_);
            plat::DeleteObject(bitmap_);
        }
        if (paint_.hdc) plat::EndPaint(window_, paint_);
    }
    ContainerPaint(const ContainerPaint&) = delete;
    ContainerPaint& operator=(const ContainerPaint&) = delete;

    plat::HDC Dc() const { return memory_ ? memory_ : target_; }

private:
    plat::HWND window_;
    plat::PAINTSTRUCT paint_;
    plat::RECT size_, area_;
    plat::HDC target_ = nullptr, memory_ = nullptr;
    plat::HBITMAP bitmap_ = nullptr;
};

void Paint(OzrDisplayObjectBase& container, plat::WPARAM given) {
    const ContainerPaint paint(container.GetWindowHandle(), given);
    if (!paint.Dc()) return;
    container.PaintBackground(paint.Dc());
    container.PaintWindowlessChildren(paint.Dc());
}

} // namespace

std::optional<plat::LRESULT> HandleContainerMessage(OzrDisplayObjectBase& container, plat::UINT message,
                                                    plat::WPARAM wParam, plat::LPARAM lParam) {
    switch (message) {
    case plat::WM_PAINT: Paint(container, wParam); return 1;
    case plat::WM_ERASEBKGND: return 1; // painted with the rest
    case plat::WM_PRINTCLIENT:
        plat::SendMessage(container.GetWindowHandle(), plat::WM_PAINT, wParam, lParam);
        return {};
    case plat::WM_COMMAND:
        plat::SendMessage(plat::HWND::FromParam(lParam), WM_OWN_COMMAND, wParam, lParam);
        return 0;
    case plat::WM_NOTIFY:
        plat::SendMessage(reinterpret_cast<const plat::NMHDR*>(lParam)->window, WM_OWN_NOTIFY, wParam,
                          lParam);
        return {};
    case plat::WM_DRAWITEM: {
        const plat::HWND item = reinterpret_cast<const plat::DRAWITEMSTRUCT*>(lParam)->window;
        if (!OzrDisplayObjectBase::OfWindow(item)) return {};
        plat::SendMessage(item, WM_OWN_DRAWITEM, wParam, lParam);
        return 1;
    }
    case plat::WM_CTLCOLOREDIT:
    case plat::WM_CTLCOLORLISTBOX:
    case plat::WM_CTLCOLORBTN:
    case plat::WM_CTLCOLORDLG:
    case plat::WM_CTLCOLORSTATIC:
        if (const plat::HBRUSH brush = container.OnCtlColor(message, reinterpret_cast<plat::HDC>(wParam),
                                                            plat::HWND::FromParam(lParam)))
            return reinterpret_cast<plat::LRESULT>(brush);
        return {};
    default: return {};
    }
}
