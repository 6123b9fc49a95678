// FlexView, the grid. Scripts change its table and its items at once; lines, layout and picture follow in
// CatchUp, which Update and every input begin with. All of it under the context's lock.
#pragma once

#include "engine/display/object/ozr_display_object_method.h"
#include "engine/flexview/items/ozr_flex_data.h"
#include "engine/flexview/view/flex_cursor.h"
#include "engine/flexview/view/flex_editing.h"
#include "engine/flexview/view/flex_layout.h"
#include "engine/flexview/view/flex_look.h"
#include "engine/flexview/view/flex_page.h"
#include "engine/flexview/view/flex_pointer.h"
#include "engine/flexview/view/flex_scrolling.h"

class OzrFlexRecord;
class OzrFlexRow;

class OzrFlexView : public OzrDisplayObjectMethod {
public:
    using OzrDisplayObjectMethod::OzrDisplayObjectMethod;

    OzrNode* Clone() const override { return new OzrFlexView(*this); }
    bool CallMethod(int id, std::span<OzrData> arguments, OzrData& result) override;
    bool SetProperty(int id, const OzrData& value, bool notify) override;
    bool OnChildAdded(OzrNode& child) override;
    void OnDelete() override { NextGeneration(); }
    void OnLastRelease() override { ReleaseReferences(); }
    void ReleaseReferences() override;

    bool Update() override;
    bool Destroy() override;
    plat::RECT PlaceInParent() const override;
    bool IsTextInput() const override { return true; }
    TapSpot SpotAt(plat::POINT client) override;
    bool WantsKey(const KeyEventArgs& key) override;
    bool CommitInput() override;
    void TakeInput() override;
    bool OnKeyDown(const KeyEventArgs& key) override;

    // Rows and columns, on either thread (flex_view_table.cpp).
    OzrFlexRecord* FindRecord() const;
    const FlexTable& Table();
    std::span<const NodeRef<OzrFlexData>> Columns(); // in the order of the table's
    int RowCount() const { return table_.RowCount(); }
    int CountDataColumns();
    uint32_t Generation() const { return generation_; }      // row objects of another one are stale
    const std::shared_ptr<const ObjectLayout>& CellLayout(); // the children of row objects

    bool InsertRows(int position, int count); // false: with an error pending
    void DeleteRow(int index);
    void ClearRows();
    void SortRows(const struct FlexSortKey& key, bool asTree); // a tree needs an indent label
    void SetCellValue(FlexRowEntry& row, const FlexColumn& column, int id, const OzrData& value);
    void SetScrollPos(int row);
    int GetScrollPos() const { return wantedTopRow_.value_or(scrolling_.TopRow()); }

    // What the record and its items tell.
    void MarkStale();
    void OnItemChanged(int property);
    void SetColumnPropertyAllRows(FlexColumn& column, int id, const OzrData& value);
    void AddColumn();
    void RemoveColumn(const OzrFlexItem& item);
    void OnRecordRemoved(const OzrFlexRecord& record);

    // What shows (flex_view_update.cpp); like all below, on the user interface's thread.
    void CatchUp();
    const FlexLook& Look() const { return look_; }
    const FlexLayout& Layout() const { return layout_; }
    plat::RECT GetCellRect(const FlexCellTarget& target) const; // pixels; empty: out of sight
    FlexBranch BranchOf(const FlexRowEntry& row) const { return tree_.BranchOf(table_.Rows().IndexOf(row)); }
    int ShownRowOf(int row) const { return tree_.ShownRowOf(row); }

    // What cells ask for (flex_view_cells.cpp).
    bool StoreValue(const FlexCellTarget& target, const OzrData& value); // true: it is a new one
    double
    DateBefore(const FlexCellTarget& target) const; // its own, or the one that the user has just emptied
    void EnterValue(const FlexCellTarget& target, const OzrData& value, int event); // raises it for a new one
    void RaiseRowEvent(const FlexCellTarget& target, int code);
    void Collapse(const FlexCellTarget& header, bool collapses);
    FlexCursor& Cursor() { return cursor_; }
    FlexPointer& Pointer() { return pointer_; }
    FlexEditing& Editing() { return editing_; }

    // What editors hand on (flex_view_keys.cpp).
    void OnKeyOfEditor(int arrow);

    // What cursor, pointer and editing need.
    const FlexLines& Lines() const { return lines_; }
    FlexScrolling& Scrolling() { return scrolling_; }
    FlexCellTarget TargetOf(const NodeRef<OzrFlexData>& item, int row) {
        return {this, item, table_.Rows()[row]};
    }
    void FollowSoon() { changes_.picture = true; } // at the next CatchUp
    void RevealCursor(FlexCursor::Reveal reveal);
    void ShowCursorCell(const FlexCellTarget& cell); // grid and form may have been scrolled
    void ExpandTo(int row);                          // opens the groups and the root that hide it
    void ShowButtonsReleased();
    void PostWithRow(NodeRef<OzrEventObject> event, FlexRowRef row, std::optional<int> column = {});
    void OnScrolled(bool hasMoved);
    void LoseFocus();
    bool HasFocus() const { return hasFocus_; }

protected:
    OzrFlexView(const OzrFlexView& source); // without rows and cursor

    plat::HWND CreateOwnWindow(plat::HWND parent) override;
    plat::LRESULT WindowProc(plat::HWND window, plat::UINT message, plat::WPARAM wParam,
                             plat::LPARAM lParam) override;
    plat::HWND OnFocusGiven() override { return editing_.OnFocusGiven(); }

private:
    // What the view has not followed yet.
    struct Changes {
        bool picture = true; // any change at all
        bool items = true, layout = true;
        bool isUnasked = false;
        FlexCursor::Reveal reveal = FlexCursor::Reveal::Nothing;
    };

    // ozr_flex_view.cpp
    void HandleInput(plat::UINT message, plat::WPARAM wParam, plat::LPARAM lParam);
    void Paint(plat::HDC given);
    void OnSetFocus();

    // flex_view_table.cpp
    void NextGeneration();
    void FollowColumns();
    void StoreRowCount();

    // flex_view_update.cpp
    void FollowItems(const Changes& changes);
    void FollowRows();
    void KeepTopRow();
    void FollowInput();
    FlexShownRow CopyRow(int firstLine) const;
    void TakePage();

    // flex_view_keys.cpp
    bool TakeKey(const KeyEventArgs& key);
    bool IsForLostRow(const KeyEventArgs& key);
    bool MoveByKey(int key);

    FlexTable table_;
    std::vector<NodeRef<OzrFlexData>> columns_;
    std::shared_ptr<const ObjectLayout> cellLayout_;
    bool areColumnsStale_ = true;
    uint32_t generation_ = 0;
    std::optional<int> wantedTopRow_;
    Changes changes_;

    FlexLook look_;
    FlexLayout layout_;
    FlexIndentTree tree_;
    FlexLines lines_;
    FlexScrolling scrolling_{lines_, layout_, look_};
    FlexPage page_;
    plat::SIZE windowSize_;

    bool hasFocus_ = false; // itself, or its editor
    struct {
        std::weak_ptr<FlexRowEntry> row;
        int slot = 0;
        double date = 0;
    } emptied_; // by the user, who may type another time of that day
    FlexCursor cursor_{*this};
    FlexEditing editing_{*this};
    FlexPointer pointer_{*this};
    std::optional<bool> takesInputMethod_; // as the window was told
};
