// What ListBox and PulldownList share: each item is one line of the list's window.
#pragma once

#include "engine/controls/choices/item_owner.h"
#include "engine/display/object/ozr_display_object_method.h"

// It has no window; it counts as created while its line shows.
class OzrLineItem : public OzrObject {
public:
    using OzrObject::OzrObject;

    bool SetProperty(int id, const OzrData& value, bool notify) override;
    bool OnBindingDependency(OzrTrigger& binding, int property) override;

    virtual bool InsertIntoList(int position);
    bool TakeChanged(int id) { return std::exchange(GetPropertyEntry(id)->isPending, false); }
    plat::Text TakeTitle();

protected:
    OzrLineItem(const OzrLineItem& source) : OzrObject(source) {}
};

class OzrLineList : public OzrItemControl<OzrDisplayObjectMethod> {
public:
    using OzrItemControl::OzrItemControl;

    bool Update() override;
    virtual void InsertLine(int position, const plat::Text& text) = 0;

protected:
    OzrLineList(const OzrLineList& source) : OzrItemControl(source) {}

    virtual void DeleteLine(int position) = 0;
    virtual void SetLineText(int position, const plat::Text& text) = 0;
    virtual void MarkLine(int /*position*/, bool /*isSelected*/) {}
    virtual void ShowChosenLine(int position) = 0;

    // One for each line of the window. A script may have deleted some since.
    std::vector<OzrObject*> ShownItems() const;

private:
    void RemoveDeletedLines(std::span<OzrObject* const> items);
};
