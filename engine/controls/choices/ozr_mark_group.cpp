#include "engine/controls/choices/ozr_mark_group.h"

#include "engine/controls/control_members.h"
#include "engine/controls/control_windows.h"
#include "engine/vm/context/ozr_context.h"
#include "platform/ui/controls/controls.h"
#include "platform/ui/services/system.h"

plat::HFONT OzrMarkItem::GetOwnFont() {
    return ParentDisplay()->GetOwnFont();
}

plat::HWND OzrMarkItem::CreateMarkWindow(plat::HWND parent, plat::DWORD kind) const {
    const plat::HWND window = CreateChildWindow(parent, "BUTTON", plat::BS_NOTIFY | kind);
    ScaleMarks(window, Scaler());
    return window;
}

void OzrMarkItem::FollowScale() {
    ScaleMarks(GetWindowHandle(), Scaler());
    OzrDisplayObjectMethod::FollowScale();
}

bool OzrMarkItem::Update() {
    if (const OzrData* title = TakeChanged(DisplayId::Title)) SetCaption(GetWindowHandle(), *title);
    if (const OzrData* selected = TakeChanged(ControlId::Selected))
        plat::Button_SetCheck(GetWindowHandle(), selected->ToBoolean());
    return OzrDisplayObjectMethod::Update();
}

bool OzrMarkItem::FollowActive() {
    const plat::HWND window = GetWindowHandle();
    const bool isActive = IsActive() && ParentDisplay()->IsActive();
    if (window && plat::IsWindowEnabled(window) != isActive) plat::EnableWindow(window, isActive);
    return true;
}

bool OzrMarkItem::WantsKey(const KeyEventArgs& key) {
    return IsPlainSpace(key);
}

plat::LRESULT OzrMarkItem::WindowProc(plat::HWND window, plat::UINT message, plat::WPARAM wParam,
                                      plat::LPARAM lParam) {
    if (message != WM_OWN_COMMAND) return OzrDisplayObjectMethod::WindowProc(window, message, wParam, lParam);
    switch (plat::HIWORD(wParam)) {
    case plat::BN_SETFOCUS: return RaiseGetFocus();
    case plat::BN_KILLFOCUS: return RaiseEvent(DisplayEvent::LostFocus);
    case plat::BN_CLICKED:
        if (ItemOwner* group = ItemOwner::Of(*this)) OnClicked(*group);
        return 1;
    default: return 0;
    }
}

// New items get their windows here already: a layout that fits their captions needs them.
bool OzrMarkGroup::Update() {
    bool hasNewItems = false;
    for (OzrObject* item : Items()) {
        if (!Context().Objects().CanCreate(*item)) continue;
        if (!item->Create()) return false;
        hasNewItems = true;
    }
    if (hasNewItems) LayOutChildren();
    if (TakeChanged(DisplayId::FgColor))
        plat::RedrawWindow(GetWindowHandle(), plat::RDW_INVALIDATE | plat::RDW_ALLCHILDREN);
    return OzrItemControl::Update();
}

bool OzrMarkGroup::OnUpdate() {
    const bool hasNewActive = IsPending(Activity);
    if (!OzrItemControl::OnUpdate()) return false;
    if (hasNewActive)
        for (OzrObject* item : Items()) static_cast<OzrMarkItem*>(item)->FollowActive();
    return true;
}

// There must be room for one more.
bool OzrMarkGroup::IsChildOutside(const OzrObject& child) const {
    if (child.Parent() != this || child.IsDeleted() || !IsItem(child)) return false;
    auto& item = static_cast<OzrDisplayObjectBase&>(const_cast<OzrObject&>(child));
    const int64_t count = IndexOf(child) + 2;
    switch (item.IntegerOf(DisplayId::Layout)) {
    case ArrayLayout::Vertical: return Height() < item.Height() * count;
    case ArrayLayout::Horizontal: return Width() < item.Width() * count;
    default: return false;
    }
}

plat::HBRUSH OzrMarkGroup::OnCtlColor(plat::UINT /*message*/, plat::HDC dc, plat::HWND /*child*/) {
    const int background = IntegerOf(DisplayId::BgColor);
    plat::SetTextColor(dc, ColorOr(IntegerOf(DisplayId::FgColor), plat::COLOR_WINDOWTEXT));
    plat::SetBkColor(dc, ColorOr(background, plat::COLOR_BTNFACE));
    return BrushOr(background, plat::COLOR_BTNFACE);
}
