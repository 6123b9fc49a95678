#include "device/root/ozr_root_wnd.h"

#include "device/frame/main_frame.h"
#include "device/shell/device_shell.h"
#include "engine/display/object/root_members.h"

namespace {

constexpr int frameBorder = 2; // on each side of the view

enum Orientation { Deg0 = 0, Deg90 = 1, Deg180 = 2, Deg270 = 4 };

// What outlasts an application.
constexpr std::pair<int, std::atomic<int> DeviceState::*> lastingNumbers[] = {
    {RootId::HttpTimeout, &DeviceState::httpTimeout},
    {RootId::UseHttpPreconfig, &DeviceState::usesSystemProxy},
    {RootId::AutoDial, &DeviceState::dialFlags},
    {RootId::HttpRetryTime, &DeviceState::retryTime},
    {RootId::DisplayOrient, &DeviceState::orientation},
    {RootId::Indicator, &DeviceState::indicatorSigns},
};

bool IsGeometry(int id) {
    return id >= PropertyId::X && id <= PropertyId::Height;
}

} // namespace

OzrRootWnd::OzrRootWnd(IOzrContext& context, const OzrClassDescriptor& objectClass, std::string_view name)
    : OzrRootBase(context, objectClass, name) {
    TakeSize(false);
    const auto begin = [this](int id, const OzrData& value) {
        if (Class().FindPropertyByIndex(id)) OzrRootBase::SetProperty(id, value, false);
    };
    const DeviceState& state = Shell().state;
    for (const auto& [id, field] : lastingNumbers) begin(id, OzrData::OfInteger(state.*field));
    begin(RootId::DialEntry, OzrData::OfText(state.dialEntry));
}

DeviceShell& OzrRootWnd::Shell() const {
    return DeviceShell::Of(ContextOf(*this));
}

DisplayHost& OzrRootWnd::ItsHost() {
    return Shell().Forms();
}

plat::SIZE OzrRootWnd::GetFrameExtent(int, bool) {
    return {2 * frameBorder, 2 * frameBorder + Shell().BarsHeight()};
}

void OzrRootWnd::TakeSize(bool notify) {
    pageSize_ = Shell().ViewSize();
    const plat::SIZE extent = GetFrameExtent(pageSize_.cx, false);
    OzrRootBase::SetProperty(PropertyId::Width, OzrData::OfInteger(pageSize_.cx + extent.cx), notify);
    OzrRootBase::SetProperty(PropertyId::Height, OzrData::OfInteger(pageSize_.cy + extent.cy), notify);
}

void OzrRootWnd::FollowView() {
    if (Shell().ViewSize() == pageSize_) return;
    TakeSize(true);
    FitPage(true);
}

bool OzrRootWnd::HearsClose() const {
    static const NameKey handler("OnClose");
    return !EventHandlers().empty() || Context().Objects().FindChildObject(*this, handler);
}

bool OzrRootWnd::MayTurn(int orientation) const {
    if (Shell().Frame().FillsScreen()) return orientation == Shell().state.orientation;
    return orientation == Deg0 || orientation == Deg90 || orientation == Deg180 || orientation == Deg270;
}

bool OzrRootWnd::SetProperty(int id, const OzrData& value, bool notify) {
    if (IsGeometry(id)) return true; // the place is the window's
    if (id == RootId::DisplayOrient && !MayTurn(value.ToInteger())) return false;
    if (!OzrRootBase::SetProperty(id, value, notify)) return false;
    DeviceState& state = Shell().state;
    for (const auto& [each, field] : lastingNumbers)
        if (each == id) state.*field = IntegerOf(id);
    if (id == RootId::DialEntry) state.dialEntry = ValueOf(id).GetText();
    // These count at once: the script may be about to wait for a server.
    if (id == RootId::Indicator) Shell().Post([&shell = Shell()] { shell.FollowIndicator(); });
    return true;
}

bool OzrRootWnd::Create() {
    if (!BindWindow(Shell().View())) return false;
    Shell().PushForm(*this);
    return OzrObject::Create();
}

bool OzrRootWnd::Update() {
    MainFrame& frame = Shell().Frame();
    TakePending(geometry);
    if (const OzrData* title = TakeChanged(DisplayId::Title))
        frame.SetTitle(TextFromNarrow(title->GetText()));
    if (TakeChanged(DisplayId::BgColor)) plat::InvalidateRect(GetWindowHandle(), nullptr, true);
    if (const OzrData* allowed = TakeChanged(RootId::MinimizeBox))
        frame.AllowMinimizing(allowed->ToBoolean());
    if (const OzrData* turn = TakeChanged(RootId::DisplayOrient))
        frame.SetSideways(turn->ToInteger() & (Deg90 | Deg270));
    return true;
}

// The view stays for the next application.
bool OzrRootWnd::Destroy() {
    Shell().OnObjectHiding(*this);
    Shell().PopForm(*this);
    plat::InvalidateRect(GetWindowHandle(), nullptr, true);
    ReleaseWindow();
    Shell().Frame().SetTitle({});
    return OzrObject::Destroy();
}
