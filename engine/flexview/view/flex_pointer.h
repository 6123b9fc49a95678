// What a mouse or a finger does to a grid: presses on titles and cells, held buttons, dragged borders, scroll
// bars and the wheel.
#pragma once

#include "engine/flexview/items/ozr_flex_data.h"
#include "engine/flexview/model/flex_lines.h"

class FlexPointer {
public:
    explicit FlexPointer(OzrFlexView& view) : view_(view) {}

    void Take(plat::UINT message, plat::POINT pixels);
    void OnScrollMessage(bool vertical, plat::WPARAM word);
    void OnWheel(plat::WPARAM word);
    bool ShowsSizeCursor() const;

    // A pressed button in a row gets all input.
    void Hold(const FlexCellTarget& target);
    void ShowPressed(bool isPressed);
    const std::optional<FlexCellTarget>& Held() const { return held_; }
    bool ShowsPressed() const { return showsPressed_; }
    bool ShowsPressed(const FlexRowRef& row, const OzrFlexData& item) const {
        return showsPressed_ && held_->row == row && held_->item.get() == &item;
    }
    bool IsDragging() const { return static_cast<bool>(dragged_); }

    void Follow(); // lets go of what is gone
    void LetGoOfCell();
    void LetGo();
    void ForgetRow() { pressedRow_ = nullptr, scrolledByPress_ = {}; }
    void Forget(); // what it knows of rows and columns

private:
    struct Hit {
        FlexCellTarget target;
        FlexLine line;
        int index; // among the header columns, or else the data columns
    };

    std::optional<Hit> HitTest(plat::POINT point) const;
    plat::POINT OriginOf(const Hit& hit) const; // of the line's cells, in the client area
    std::optional<FlexCellTarget> TakeFocus();  // answers the cell whose editor it has closed
    void TakeFocusForScrolling();
    void MoveCursorTo(const Hit& hit);
    void RaiseClick(const FlexCellTarget& target, int code);
    bool RaiseTitleClick(plat::POINT point, int code);
    void OnLButtonDown(plat::POINT point, plat::POINT pixels);
    void OnRButtonDown(plat::POINT point);
    void OnLButtonDblClk(plat::POINT point, plat::POINT pixels);
    void DragBorder(int x);
    void EndDragging();

    OzrFlexView& view_;
    std::optional<FlexCellTarget> held_, closedByPress_;
    FlexRowRef pressedRow_;       // by the last press of the left button; null: whatever is there
    plat::POINT scrolledByPress_; // to show its whole cell, which the next press of a double click means, too
    bool showsPressed_ = false;
    NodeRef<OzrFlexItem> dragged_; // by its right border
};
