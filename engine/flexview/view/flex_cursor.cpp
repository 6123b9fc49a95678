#include "engine/flexview/view/flex_cursor.h"

#include "engine/classes/errors/ext_errors.h"
#include "engine/display/input/input_events.h"
#include "engine/display/object/display_host.h"
#include "engine/flexview/editors/flex_editor.h"
#include "engine/flexview/items/ozr_flex_set.h"
#include "engine/flexview/items/ozr_flex_text_box.h"
#include "engine/flexview/script/flex_view_methods.h"
#include "engine/flexview/view/ozr_flex_view.h"
#include "engine/vm/context/ozr_context.h"
#include "platform/base/system/users_work.h"
#include "platform/ui/window/input.h"
#include "platform/ui/window/input_guard.h"

#include <algorithm>

std::optional<FlexCellTarget> FlexCursor::Cell() const {
    if (!spot_.Exists() || HasLostRow()) return {};
    if (!spot_.line.IsData())
        return view_.TargetOf(view_.Layout().headers[spot_.line.header], spot_.line.row);
    const auto& columns = view_.Layout().data; // which lacks what a script has just added
    const bool isThere = spot_.column >= 0 && spot_.column < std::ssize(columns);
    if (!isThere || !columns[spot_.column]->IsShown()) return {};
    return view_.TargetOf(columns[spot_.column], spot_.line.row);
}

// The field comes first: bindings that hear of the change may move it again.
void FlexCursor::Store(FlexSpot spot, bool fromView, Reveal reveal) {
    if (std::exchange(spot_, spot) == spot) return;
    view_.RevealCursor(reveal);
    for (const auto& [id, position] :
         {std::pair{FlexId::RowPosition, spot_.line.row}, {FlexId::ColumnPosition, spot_.column}})
        view_.OzrDisplayObjectMethod::SetProperty(id, OzrData::OfInteger(position), fromView);
}

FlexRowRef FlexCursor::Row() const {
    return spot_.Exists() ? view_.Table().Rows()[spot_.line.row] : nullptr;
}

void FlexCursor::AcceptRow() {
    if (HasLostRow()) row_ = {};
}

// The next entry may be for another row, which comes to this place.
void FlexCursor::Rest() {
    row_ = {};
    done_ = Row();
}

// What scripts do

void FlexCursor::GoWithRow(int row, Reveal reveal) {
    Store({{row, spot_.line.header}, spot_.column}, false, reveal);
}

void FlexCursor::PutAt(int row, int column) {
    Store({{row}, column}, false, Reveal::Line);
    owesMoved_ = hasJumped_ = true;
    view_.MarkStale();
}

bool FlexCursor::AcceptsPosition(int id, int position) const {
    const int rows = view_.RowCount(), columns = view_.CountDataColumns();
    const bool isRow = id == FlexId::RowPosition, hasCells = rows > 0 && columns > 0;
    const bool isValid = hasCells ? position >= 0 && position < (isRow ? rows : columns) : position == -1;
    return isValid || RaiseFlexError(view_, isRow ? ExtErrors::NoSuchRow : ExtErrors::NoSuchColumn);
}

// A row that has been counted, or was only the first one, is wanted again by who comes from another field.
bool FlexCursor::SetPosition(int id, int position) {
    if (!AcceptsPosition(id, position)) return false;
    const int row = id == FlexId::RowPosition ? position : spot_.line.row;
    const int column = id == FlexId::ColumnPosition ? position : spot_.column;
    if (id == FlexId::RowPosition) {
        if (!hasJumped_ && !view_.HasFocus()) done_ = {};
        opensRoot_ = true;
        view_.MarkStale();
    }
    if (row != spot_.line.row || column != spot_.column) PutAt(row, column);
    return true;
}

void FlexCursor::OnLoaded() {
    if (view_.RowCount() > 0) PutAt(0, FirstColumn(false));
}

// One that shows and takes input; else one that shows; else any.
int FlexCursor::FirstColumn(bool forInput) const {
    int index = -1;
    for (const auto& column : view_.Columns()) {
        if (column->IsFixed()) continue;
        index++;
        if (HasWidth(*column) && (!forInput || column->IsInputCell())) return index;
    }
    return forInput ? FirstColumn(false) : std::min(index, 0);
}

void FlexCursor::OnRowsInserted(int position, int count) {
    if (!spot_.Exists()) {
        PutAt(0, FirstColumn(view_.IntegerOf(FlexId::CursorMove) & CursorMove::InputItem));
        done_ = Row();
    } else if (spot_.line.row >= position) {
        GoWithRow(spot_.line.row + count, Reveal::IfShown);
    }
}

void FlexCursor::OnRowsCleared() {
    done_ = {};
    if (plat::UsersWork::IsNow()) row_ = {};
    PutAt(-1, -1);
}

void FlexCursor::OnRowsSorted(const FlexRowRef& row) {
    if (row && row != done_ && (row == row_ || opensRoot_))
        GoWithRow(view_.Table().Rows().IndexOf(*row), Reveal::Nothing);
}

void FlexCursor::OnRowDeleted(int index) {
    if (view_.RowCount() == 0) {
        OnRowsCleared();
    } else if (index == spot_.line.row) {
        GoWithRow(std::min(index, view_.RowCount() - 1), Reveal::IfShown);
        if (plat::UsersWork::IsNow()) row_ = Row();
        owesMoved_ = true;
    } else if (index < spot_.line.row) {
        GoWithRow(spot_.line.row - 1, Reveal::IfShown);
    }
}

void FlexCursor::OnRemoving(const OzrFlexItem& item) {
    int index = 0, stayingBefore = 0, staying = 0;
    bool takesCursor = false;
    for (const auto& column : view_.Columns()) {
        if (column->IsFixed()) continue;
        const bool goes = column->IsBelow(item);
        takesCursor |= goes && index == spot_.column;
        stayingBefore += !goes && index < spot_.column;
        staying += !goes;
        index++;
    }
    Store({spot_.line, std::min({spot_.column, stayingBefore, staying - 1})}, false, Reveal::Line);
    owesMoved_ |= takesCursor;
}

// What the user does

void FlexCursor::MoveTo(FlexSpot spot, Reveal reveal) {
    const bool isOtherCell = spot.line.row != spot_.line.row || spot.column != spot_.column;
    Store(spot, true, reveal);
    row_ = Row();
    if (done_ == row_) done_ = {};
    if (!isOtherCell) return;
    owesMoved_ = true;
    ContextOf(view_).RequestSync(&view_);
}

bool FlexCursor::OnArrow(int key) {
    using enum FlexCursorMoves::Direction;
    const FlexCursorMoves moves(view_.Lines(), view_.Layout(), view_.IntegerOf(FlexId::CursorMove));
    switch (key) {
    case plat::VK_LEFT: MoveTo(moves.AcrossColumns(spot_, Back)); return true;
    case plat::VK_RIGHT: MoveTo(moves.AcrossColumns(spot_, On)); return true;
    case plat::VK_UP: MoveTo(moves.AcrossLines(spot_, Back)); return true;
    case plat::VK_DOWN: MoveTo(moves.AcrossLines(spot_, On)); return true;
    default: return false;
    }
}

bool FlexCursor::MovesDownwards() const {
    return view_.IntegerOf(FlexId::CursorMove) & CursorMove::LineUp;
}

bool FlexCursor::GoToNextRow() {
    const FlexCursorMoves moves(view_.Lines(), view_.Layout(), view_.IntegerOf(FlexId::CursorMove));
    MoveTo(moves.AcrossRows(spot_, FlexCursorMoves::On));
    return true;
}

bool FlexCursor::OnEnter(bool shift) {
    if (!(view_.IntegerOf(FlexId::CursorMove) & CursorMove::Enter)) return false;
    if (HasLostRow()) return true; // the next code would go to another row
    if (MovesDownwards()) return !shift && GoToNextRow();
    return OnArrow(shift ? plat::VK_LEFT : plat::VK_RIGHT);
}

void FlexCursor::OnEntered(const FlexCellTarget& cell) {
    if (Cell() == cell) Rest();
}

void FlexCursor::Advance() {
    const FlexSpot before = spot_;
    MovesDownwards() ? GoToNextRow() : OnArrow(plat::VK_RIGHT);
    if (spot_ == before) Rest();
    view_.CatchUp();
}

// While the view follows

// The first row of the group may be another one by now.
bool FlexCursor::StaysOnGroup() {
    const FlexLines& lines = view_.Lines();
    int index = spot_.line.IsData() ? -1 : lines.FirstFrom(spot_.line) - 1;
    while (index >= 0 && lines.At(index).header > spot_.line.header) index--;
    if (index >= 0) Store({lines.At(index), spot_.column}, true, Reveal::Nothing);
    return index >= 0;
}

// Groups open for a cursor that stands in them. A folded root does so only for a script that has asked for
// the row; else it takes the cursor.
void FlexCursor::FindLine(bool opensRoot) {
    if (StaysOnGroup()) return;
    spot_.line.header = FlexLine::dataLine;
    const int shown = view_.ShownRowOf(spot_.line.row);
    if (shown != spot_.line.row && !opensRoot) {
        MoveTo({{shown}, spot_.column});
        hasJumped_ = true;
    }
    view_.ExpandTo(spot_.line.row);
}

void FlexCursor::FollowLines() {
    const bool opensRoot = std::exchange(opensRoot_, false);
    const FlexRowRef seen = row_ == done_ ? nullptr : row_;
    if (spot_.Exists() && !view_.Lines().Shows(spot_.line)) FindLine(opensRoot);
    if (HasLostRow() && !opensRoot && spot_.line.IsData()) return;
    row_ = Row() != done_ || row_ == done_ ? Row() : nullptr;
    const std::optional<FlexCellTarget> cell = Cell();
    isInText_ = cell && dynamic_cast<const OzrFlexTextBox*>(cell->item.get()) && cell->Cell().prop.isEditable;
    const bool isTaken = seen && seen != Row() && plat::GetFocus() == view_.GetWindowHandle();
    if (isTaken && plat::NextWaitingCode())
        view_.Host().OnPlaceTaken(); // they were typed for the row that he has seen
}

void FlexCursor::Show(Reveal reveal) {
    if (reveal == Reveal::Nothing) return;
    FlexScrolling& scrolling = view_.Scrolling();
    if (spot_.column < 0) scrolling.HScrollTo(0);
    if (!spot_.Exists()) return;
    const FlexLines& lines = view_.Lines();
    const int line = std::min(lines.FirstFrom(spot_.line), lines.Count() - 1);
    const bool isAbove = spot_.line.row < scrolling.TopRow(); // with the headings of its groups
    scrolling.RevealLines(isAbove ? lines.FirstOfRow(spot_.line.row) : line, line);
    if (spot_.column >= 0 && !view_.Pointer().IsDragging())
        scrolling.RevealColumn(view_.Layout().data[spot_.column]->DataRect());
}

bool FlexCursor::TakeJump() {
    return std::exchange(hasJumped_, false);
}

void FlexCursor::RaiseMoved() {
    if (!std::exchange(owesMoved_, false)) return;
    view_.PostWithRow(NewEventFor(view_, FlexEvent::CursorMoved),
                      spot_.Exists() ? view_.Table().Rows()[spot_.line.row] : nullptr,
                      spot_.column >= 0 ? spot_.column : FlexPosition::Invalid);
}
