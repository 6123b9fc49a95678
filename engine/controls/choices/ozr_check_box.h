// CheckBox: a group of CheckItems, each checked or not. Its Value is the index of the one checked last.
#pragma once

#include "engine/controls/choices/ozr_mark_group.h"

extern const OzrClassEntry checkBoxClass, checkItemClass;

class OzrCheckItem : public OzrMarkItem {
public:
    using OzrMarkItem::OzrMarkItem;

    OzrNode* Clone() const override { return new OzrCheckItem(*this); }
    bool Update() override;

protected:
    OzrCheckItem(const OzrCheckItem& source) : OzrMarkItem(source) {}
    plat::HWND CreateOwnWindow(plat::HWND parent) override;
    void OnClicked(ItemOwner& group) override;

private:
    bool clickPending_ = false; // and the views have not followed since
};

class OzrCheckBox : public OzrMarkGroup {
public:
    using OzrMarkGroup::OzrMarkGroup;

    OzrNode* Clone() const override { return new OzrCheckBox(*this); }
    bool CollectValues(const ValueSink& sink) override;
    bool SelectItem(OzrObject& item, bool select, bool notify) override;

protected:
    OzrCheckBox(const OzrCheckBox& source) : OzrMarkGroup(source) {}

    bool ClearSelection(bool notify) override { return ClearAndAnnounce(notify); }
    bool SelectIndex(int index, bool notify) override;
    bool AllowsSeveral() override { return true; }
    // Value does not follow its item here.
    void FollowAdded(OzrObject& item) override { AdoptSelected(item); }
    void FollowRemoved(OzrObject& item) override;
};
