// OptionButton: a group of OptionItems of which at most one is selected. It is one stop of Tab; arrows move
// the focus inside it.
#pragma once

#include "engine/controls/choices/ozr_mark_group.h"

extern const OzrClassEntry optionButtonClass, optionItemClass;

class OzrOptionItem : public OzrMarkItem {
public:
    using OzrMarkItem::OzrMarkItem;

    OzrNode* Clone() const override { return new OzrOptionItem(*this); }
    bool OnKeyDown(const KeyEventArgs& key) override;
    bool StandsForItsGroup() const override;

protected:
    OzrOptionItem(const OzrOptionItem& source) : OzrMarkItem(source) {}
    plat::HWND CreateOwnWindow(plat::HWND parent) override;
    void OnClicked(ItemOwner& group) override { group.SelectItem(*this, true, true); }

private:
    void FocusNeighbour(int step);
};

class OzrOptionButton : public OzrMarkGroup {
public:
    using OzrMarkGroup::OzrMarkGroup;

    OzrNode* Clone() const override { return new OzrOptionButton(*this); }
    bool Create() override { return FollowOrder(), OzrMarkGroup::Create(); }
    bool SelectItem(OzrObject& item, bool select, bool notify) override;

protected:
    OzrOptionButton(const OzrOptionButton& source) : OzrMarkGroup(source) {}
    bool ClearSelection(bool notify) override { return ClearQuietly(notify); }
};
