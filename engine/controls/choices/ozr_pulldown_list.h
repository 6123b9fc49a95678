// PulldownList: shows the selected one of its PulldownItems, and opens a list of all. Height is that list's
// room.
#pragma once

#include "engine/controls/choices/ozr_line_list.h"

extern const OzrClassEntry pulldownListClass, pulldownItemClass;

class OzrPulldownItem : public OzrLineItem {
public:
    using OzrLineItem::OzrLineItem;
    OzrNode* Clone() const override { return new OzrPulldownItem(*this); }

protected:
    OzrPulldownItem(const OzrPulldownItem& source) : OzrLineItem(source) {}
};

class OzrPulldownList : public OzrLineList {
public:
    using OzrLineList::OzrLineList;

    OzrNode* Clone() const override { return new OzrPulldownList(*this); }
    bool Create() override;
    plat::SIZE GetSize() override; // when it is closed
    bool WantsKey(const KeyEventArgs& key) override;
    bool OnKeyDown(const KeyEventArgs& key) override;
    bool SelectItem(OzrObject& item, bool select, bool notify) override;
    void InsertLine(int position, const plat::Text& text) override;
    void SetLineText(int position, const plat::Text& text) override;

protected:
    OzrPulldownList(const OzrPulldownList& source) : OzrLineList(source) {}

    plat::HWND CreateOwnWindow(plat::HWND parent) override;
    plat::LRESULT WindowProc(plat::HWND window, plat::UINT message, plat::WPARAM wParam,
                             plat::LPARAM lParam) override;
    void FollowScale() override;

    bool ClearSelection(bool notify) override { return ClearQuietly(notify); }
    void DeleteLine(int position) override;
    void ShowChosenLine(int position) override;

private:
    bool IsOpen() const;
    void OnNotice(int code);
    void AdjustItemHeight();
    void FloatList();
};
