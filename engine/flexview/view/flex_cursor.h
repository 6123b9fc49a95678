// The cursor of a grid. Scripts, keys and taps move it. It goes with the row that the user sees below it, and
// stands in no cell when that is taken away unasked. The view follows it in CatchUp.
#pragma once

#include "engine/flexview/items/ozr_flex_data.h"
#include "engine/flexview/view/flex_cursor_moves.h"

class FlexCursor {
public:
    // IfShown: unless the user has scrolled it out of sight.
    enum class Reveal { Nothing, IfShown, Line };

    explicit FlexCursor(OzrFlexView& view) : view_(view) {}

    const FlexSpot& Spot() const { return spot_; }
    FlexRowRef Row() const;
    std::optional<FlexCellTarget> Cell() const;

    // What scripts do; nothing here touches a window.
    bool SetPosition(int id, int position); // RowPosition or ColumnPosition; false: with an error pending
    void OnLoaded();                        // goes into the first cell
    void OnRowsInserted(int position, int count);
    void OnRowDeleted(int index);
    void OnRowsCleared();
    void OnRowsSorted(const FlexRowRef& row); // that was below the cursor
    void OnRemoving(const OzrFlexItem& item); // a column, or a set of them

    // What the user does. False: it is no key of the cursor's.
    void MoveTo(FlexSpot spot, Reveal reveal = Reveal::Line);
    bool OnArrow(int key);
    bool OnEnter(bool shift);
    void OnEntered(const FlexCellTarget& cell); // a text
    void Advance();                             // after that
    void OnTold(const FlexRowRef& row) { done_ = row; }
    void Lose(const FlexRowRef& row) { row_ = row, done_ = {}; } // for which he types on

    // While the view follows.
    void FollowLines();
    void Show(Reveal reveal);
    bool TakeJump();   // whether a script has taken it from its cell since the last time
    void RaiseMoved(); // if it has
    void Forget() { spot_ = {}, row_ = done_ = {}; }

    // No other row takes the user's keys, until he or a script chooses one. Those for a text go nowhere; else
    // the form hears them, as before.
    bool HasLostRow() const { return row_ && row_ != done_ && row_->IsDeleted(); }
    bool HasLostText() const { return HasLostRow() && isInText_; }
    void AcceptRow();

private:
    void Store(FlexSpot spot, bool fromView, Reveal reveal);
    void GoWithRow(int row, Reveal reveal);
    void PutAt(int row, int column); // and raises CursorMoved
    void Rest();
    bool AcceptsPosition(int id, int position) const;
    int FirstColumn(bool forInput) const;
    bool MovesDownwards() const;
    bool GoToNextRow();
    bool StaysOnGroup();
    void FindLine(bool opensRoot);

    OzrFlexView& view_;
    FlexSpot spot_;
    FlexRowRef row_;  // that the user sees below the cursor. Null: whichever comes to this place
    FlexRowRef done_; // has got its entry or push, or only loading has led to it: the cursor stays without it
    bool isInText_ = false;
    bool owesMoved_ = false, hasJumped_ = false;
    bool opensRoot_ = false; // a script wants this very row
};
