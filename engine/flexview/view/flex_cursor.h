// The cursor of a grid. Scripts, keys and taps move it; rows and columns that come or go take it along. The
// view follows it in CatchUp.
#pragma once

#include "engine/flexview/items/ozr_flex_data.h"
#include "engine/flexview/view/flex_cursor_moves.h"

class FlexCursor {
public:
    // IfShown: unless the user has scrolled it out of sight.
    enum class Reveal { Nothing, IfShown, Line, Row };

    explicit FlexCursor(OzrFlexView& view) : view_(view) {}

    const FlexSpot& Spot() const { return spot_; }
    std::optional<FlexCellTarget> Cell() const;

    // What scripts do; nothing here touches a window.
    bool SetPosition(int id, int position); // RowPosition or ColumnPosition; false: with an error pending
    void OnLoaded();                        // goes into the first cell
    void OnRowsInserted(int position, int count);
    void OnRowDeleted(int index);
    void OnRowsCleared();
    void OnRowsSorted();
    void OnRemoving(const OzrFlexItem& item); // a column, or a set of them

    // What the user does. False: it is no key of the cursor's.
    void MoveTo(FlexSpot spot, Reveal reveal = Reveal::Line);
    bool OnArrow(int key);
    bool OnEnter(bool shift);
    void OnEntered(const FlexCellTarget& cell); // a text
    void Advance();                             // after that
    void OnPressed();                           // a button or a tick, by a key
    void OnTold(const FlexRowRef& row) { told_ = row; }

    // While the view follows.
    void FollowLines();
    void Show(Reveal reveal);
    bool TakeJump();   // whether a script has taken it from its cell since the last time
    void RaiseMoved(); // if it has
    // The row that the user has chosen, if text goes to another one now.
    std::optional<FlexRowRef> TakeOtherRow();
    void Forget() { spot_ = {}, row_ = chosen_ = told_ = {}; }

    // Whether a script has taken away the row that the user has gone to. No other cell takes his keys then,
    // until he or a script chooses one. Those for a text go nowhere; else the form hears them, as before.
    bool HasLostRow() const { return lost_ != Use::None; }
    bool HasLostText() const { return lost_ == Use::Text || lost_ == Use::NextText; }
    void AcceptRow() { lost_ = Use::None; }

private:
    // Of a cell, for the user who has gone there. Led: a script has answered him by choosing it. Pressed: by
    // such a key. NextText: the Enter of his last entry has led him on.
    enum class Use { None, Led, Keys, Pressed, Text, NextText };

    void Store(FlexSpot spot, bool fromView, Reveal reveal);
    void PutAt(int row, int column, Reveal reveal = Reveal::Row); // and raises CursorMoved
    bool AcceptsPosition(int id, int position) const;
    void LoseRow();
    int FirstColumn(bool forInput) const;
    bool MovesDownwards() const;
    bool GoToNextRow();

    FlexRowRef Row() const;
    Use UseOfCell() const;

    OzrFlexView& view_;
    FlexSpot spot_;
    FlexRowRef row_;    // that the user has chosen, or has found there
    FlexRowRef chosen_; // the cursor's, if his own key or tap, or the answer to it, has led there
    FlexRowRef told_;   // of his last entry or push. A script that chooses it in answer means the place
    Use awaited_ = Use::None, lost_ = Use::None;
    bool owesMoved_ = false, hasJumped_ = false;
    bool opensRoot_ = false; // a script wants this very row
};
