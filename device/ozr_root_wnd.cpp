#include "device/ozr_root_wnd.h"

#include "device/device_shell.h"

namespace {

constexpr int frameBorder = 2; // on each side of the view

bool IsGeometry(int id) {
    return id >= PropertyId::X && id <= PropertyId::Height;
}

} // namespace

OzrRootWnd::OzrRootWnd(IOzrContext& context, const OzrClassDescriptor& objectClass, std::string_view name)
    : OzrRootBase(context, objectClass, name) {
    TakeSize(Shell().ViewSize(), false);
}

DeviceShell& OzrRootWnd::Shell() const {
    return static_cast<DeviceShell&>(ContextOf(*this).Shell());
}

DisplayHost& OzrRootWnd::ItsHost() {
    return Shell().Forms();
}

void OzrRootWnd::TakeSize(plat::SIZE view, bool notify) {
    pageSize_ = view;
    OzrRootBase::SetProperty(PropertyId::Width, OzrData::OfInteger(view.cx + 2 * frameBorder), notify);
    OzrRootBase::SetProperty(PropertyId::Height, OzrData::OfInteger(view.cy + 2 * frameBorder), notify);
}

void OzrRootWnd::FollowView() {
    const plat::SIZE view = Shell().ViewSize();
    if (view == pageSize_) return;
    TakeSize(view, true);
    FitPage(true);
}

// An application that deletes its root has ended.
bool OzrRootWnd::CallMethod(int id, std::span<OzrData> arguments, OzrData& result) {
    if (id == MethodId::Delete) endsProgram_ = true;
    return OzrRootBase::CallMethod(id, arguments, result);
}

// The place is the window's.
bool OzrRootWnd::SetProperty(int id, const OzrData& value, bool notify) {
    return IsGeometry(id) || OzrRootBase::SetProperty(id, value, notify);
}

bool OzrRootWnd::Create() {
    return BindWindow(Shell().View()) && OzrObject::Create();
}

bool OzrRootWnd::Update() {
    TakePending(geometry);
    if (const OzrData* title = TakeChanged(DisplayId::Title))
        if (Shell().onTitle) Shell().onTitle(title->GetText());
    if (TakeChanged(DisplayId::BgColor)) plat::InvalidateRect(GetWindowHandle(), nullptr, true);
    return true;
}

// The view stays for the next application.
bool OzrRootWnd::Destroy() {
    Shell().OnObjectHiding(*this);
    ReleaseWindow();
    if (std::exchange(endsProgram_, false)) Shell().PostShellMessage(std::make_unique<ShellExit>());
    return OzrObject::Destroy();
}
