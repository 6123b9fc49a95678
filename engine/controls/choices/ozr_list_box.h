// ListBox: a list of ListItems, of which one is selected, or several.
#pragma once

#include "engine/controls/choices/ozr_line_list.h"

extern const OzrClassEntry listBoxClass, listItemClass;

class OzrListItem : public OzrLineItem {
public:
    using OzrLineItem::OzrLineItem;
    OzrNode* Clone() const override { return new OzrListItem(*this); }

protected:
    OzrListItem(const OzrListItem& source) : OzrLineItem(source) {}
};

class OzrListBox : public OzrLineList {
public:
    using OzrLineList::OzrLineList;

    OzrNode* Clone() const override { return new OzrListBox(*this); }
    bool CollectValues(const ValueSink& sink) override;
    bool IsChildOutside(const OzrObject& child) const override;
    bool WantsKey(const KeyEventArgs& key) override;
    TapSpot SpotAt(plat::POINT client) override;
    bool SelectItem(OzrObject& item, bool select, bool notify) override;
    void InsertLine(int position, const plat::Text& text) override;
    void SetLineText(int position, const plat::Text& text) override;
    void MarkLine(int position, bool isSelected) override;

    // On a page that is filled or printed, in the units of scripts; settled when first asked for.
    struct RowMetrics {
        int count, height;
    };
    RowMetrics ComputeRowMetrics();

protected:
    OzrListBox(const OzrListBox& source) : OzrLineList(source) {}

    plat::HWND CreateOwnWindow(plat::HWND parent) override;
    plat::LRESULT WindowProc(plat::HWND window, plat::UINT message, plat::WPARAM wParam,
                             plat::LPARAM lParam) override;

    bool ClearSelection(bool notify) override { return ClearAndAnnounce(notify); }
    bool AllowsSeveral() override;
    void DeleteLine(int position) override;
    void ShowChosenLine(int position) override;

private:
    void OnSelChange();
    void TakeMarks();
    void OnDoubleClick();
    int MeasureRow();

    std::optional<RowMetrics> rows_;
};
