// What CheckBox and OptionButton share: a container whose items are buttons with a mark, in its font and
// colours.
#pragma once

#include "engine/controls/choices/item_owner.h"
#include "engine/display/container/ozr_container.h"

class OzrMarkItem : public OzrChoiceItem<OzrDisplayObjectMethod> {
public:
    using OzrChoiceItem::OzrChoiceItem;

    bool Create() override { return CreateItemWindow(); }
    bool Update() override;
    bool OnCreate() override { return OzrDisplayObjectMethod::OnCreate() && FollowActive(); }
    bool OnUpdate() override { return OzrDisplayObjectMethod::OnUpdate() && FollowActive(); }
    plat::HFONT GetOwnFont() override;
    bool WantsKey(const KeyEventArgs& key) override;

    virtual bool CreateItemWindow() { return OzrDisplayObjectMethod::Create(); }
    bool FollowActive(); // its own and its group's: in an inactive group it looks inactive

protected:
    OzrMarkItem(const OzrMarkItem& source) : OzrChoiceItem(source) {}

    plat::HWND CreateMarkWindow(plat::HWND parent, plat::DWORD kind) const;
    plat::LRESULT WindowProc(plat::HWND window, plat::UINT message, plat::WPARAM wParam,
                             plat::LPARAM lParam) override;
    void FollowScale() override;
    virtual void OnClicked(ItemOwner& group) = 0;
};

class OzrMarkGroup : public OzrItemControl<OzrContainer> {
public:
    using OzrItemControl::OzrItemControl;

    bool Update() override;
    bool OnUpdate() override;
    bool IsChildOutside(const OzrObject& child) const override;
    plat::HBRUSH OnCtlColor(plat::UINT message, plat::HDC dc, plat::HWND child) override;

protected:
    OzrMarkGroup(const OzrMarkGroup& source) : OzrItemControl(source) {}
};
