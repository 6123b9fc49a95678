// What ListBox and PulldownList share: each item is one line of the list's window.
#pragma once

#include "engine/controls/choices/item_owner.h"
#include "engine/display/object/ozr_display_object_method.h"

class OzrLineList;

// It has no window; it counts as created while its line shows.
class OzrLineItem : public OzrChoiceItem<OzrObject> {
public:
    using OzrChoiceItem::OzrChoiceItem;

    bool Update() override; // its line follows Title and Selected

    virtual bool InsertIntoList(int position);
    void SetLine(int position) { line_ = position; }

protected:
    OzrLineItem(const OzrLineItem& source) : OzrChoiceItem(source) {}

private:
    OzrLineList& List() const;
    bool TakeChanged(int id) { return std::exchange(GetPropertyEntry(id)->isPending, false); }
    plat::Text TakeTitle();

    int line_ = ItemOwner::none;
};

class OzrLineList : public OzrItemControl<OzrDisplayObjectMethod> {
public:
    using OzrItemControl::OzrItemControl;

    bool Update() override;

    // The window's lines
    virtual void InsertLine(int position, const plat::Text& text) = 0;
    virtual void SetLineText(int position, const plat::Text& text) = 0;
    virtual void MarkLine(int /*position*/, bool /*isSelected*/) {}

protected:
    OzrLineList(const OzrLineList& source) : OzrItemControl(source) {}
    plat::LRESULT WindowProc(plat::HWND window, plat::UINT message, plat::WPARAM wParam,
                             plat::LPARAM lParam) override;

    void FollowAdded(OzrObject& item) override;
    void FollowRemoved(OzrObject& item) override;
    virtual void DeleteLine(int position) = 0;
    virtual void ShowChosenLine(int position) = 0;

    OzrObject* ItemOfLine(int position) const; // null: there is none, or a script has deleted it since

    // For a list with one choice. The item that loses it hears nothing.
    void ChooseOnly(OzrObject* item, bool notify);
    void OnLineChosen(int position);

private:
    void RemoveDeletedLines(std::span<OzrObject* const> items);
    bool FollowItems();

    bool hasOtherItems_ = true; // than the window has lines for
};
