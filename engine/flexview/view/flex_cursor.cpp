#include "engine/flexview/view/flex_cursor.h"

#include "engine/classes/errors/ext_errors.h"
#include "engine/display/input/input_events.h"
#include "engine/flexview/editors/flex_editor.h"
#include "engine/flexview/items/ozr_flex_set.h"
#include "engine/flexview/items/ozr_flex_text_box.h"
#include "engine/flexview/script/flex_view_methods.h"
#include "engine/flexview/view/ozr_flex_view.h"
#include "engine/vm/context/ozr_context.h"
#include "engine/vm/events/leading_event.h"
#include "platform/base/system/users_work.h"
#include "platform/ui/window/input.h"
#include "platform/ui/window/rhythm.h"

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

// What scripts do

void FlexCursor::PutAt(int row, int column, Reveal reveal) {
    Store({{row}, column}, false, reveal);
    owesMoved_ = hasJumped_ = true;
    chosen_ = {};
    awaited_ = Use::None;
    view_.MarkStale();
}

bool FlexCursor::AcceptsPosition(int id, int position) const {
    const int rows = view_.RowCount(), columns = view_.CountDataColumns();
    const bool isRow = id == FlexId::RowPosition, hasCells = rows > 0 && columns > 0;
    const bool isValid = hasCells ? position >= 0 && position < (isRow ? rows : columns) : position == -1;
    return isValid || RaiseFlexError(view_, isRow ? ExtErrors::NoSuchRow : ExtErrors::NoSuchColumn);
}

bool FlexCursor::SetPosition(int id, int position) {
    if (!AcceptsPosition(id, position)) return false;
    AcceptRow();
    if (id == FlexId::RowPosition) {
        opensRoot_ = true;
        view_.MarkStale();
    }
    const int row = id == FlexId::RowPosition ? position : spot_.line.row;
    const int column = id == FlexId::ColumnPosition ? position : spot_.column;
    if (row != spot_.line.row || column != spot_.column) PutAt(row, column);
    if (awaited_ == Use::Led) chosen_ = {}; // a script that sorts behind this means the place
    const auto lead = LeadingEvent::LeadOf(ContextOf(view_).Machine().CurrentEvent());
    if (!lead) return true;
    if (id == FlexId::RowPosition) row_ = Row(), *lead = false; // as Enter does
    if (awaited_ == Use::None && Row() != told_) awaited_ = Use::Led;
    return true;
}

void FlexCursor::OnLoaded() {
    if (view_.RowCount() > 0) PutAt(0, FirstColumn(false));
}

// One that shows and takes input; else one that shows; else any.
int FlexCursor::FirstColumn(bool forInput) const {
    int index = -1, firstShown = -1;
    for (const auto& column : view_.Columns()) {
        if (column->IsFixed()) continue;
        index++;
        if (!HasWidth(*column)) continue;
        if (!forInput || column->IsInputCell()) return index;
        if (firstShown < 0) firstShown = index;
    }
    return firstShown < 0 ? std::min(index, 0) : firstShown;
}

void FlexCursor::OnRowsInserted(int position, int count) {
    if (!spot_.Exists()) {
        PutAt(0, FirstColumn(view_.IntegerOf(FlexId::CursorMove) & CursorMove::InputItem));
    } else if (spot_.line.row >= position) {
        Store({{spot_.line.row + count}, spot_.column}, false, Reveal::IfShown);
    }
}

void FlexCursor::LoseRow() {
    if (plat::UsersWork::IsNow())
        AcceptRow();
    else if (!HasLostRow())
        lost_ = awaited_ > Use::Led ? awaited_ : Use::None;
}

// The answer to an entry may load the list anew for the next one.
void FlexCursor::OnRowsCleared() {
    LoseRow();
    if (lost_ == Use::NextText && LeadingEvent::LeadOf(ContextOf(view_).Machine().CurrentEvent()))
        AcceptRow();
    PutAt(-1, -1);
}

// Another row must not come below what the user is about to type. Only a list that his own entry sorts, or
// the answer to that, keeps the cursor in its place: what has been entered would be overwritten. So does one
// that he sorts himself where a script has led him: he may count it from the top.
void FlexCursor::OnRowsSorted() {
    if (!chosen_) return;
    const bool isSought = awaited_ == Use::Text || (awaited_ == Use::Led && !plat::UsersWork::IsNow());
    if (!isSought && LeadingEvent::LeadOf(ContextOf(view_).Machine().CurrentEvent()))
        chosen_ = Row();
    else
        Store({{view_.Table().Rows().IndexOf(*chosen_)}, spot_.column}, false, Reveal::Nothing);
}

void FlexCursor::OnRowDeleted(int index) {
    if (view_.RowCount() == 0) {
        OnRowsCleared();
    } else if (index == spot_.line.row) {
        const bool isHisWork =
            awaited_ == Use::Pressed || (awaited_ == Use::Keys && plat::UsersWork::IsNow());
        if (isHisWork) awaited_ = Use::None;
        LoseRow();
        PutAt(std::min(index, view_.RowCount() - 1), spot_.column, Reveal::IfShown);
        if (isHisWork) awaited_ = Use::Keys; // he works down the rows
    } else if (index < spot_.line.row) {
        Store({{spot_.line.row - 1}, spot_.column}, false, Reveal::IfShown);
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
    if (spot_.column >= 0) Store({spot_.line, std::min(stayingBefore, staying - 1)}, false, Reveal::Row);
    owesMoved_ |= takesCursor;
}

// What the user does

FlexCursor::Use FlexCursor::UseOfCell() const {
    const std::optional<FlexCellTarget> cell = Cell();
    if (!cell) return Use::None;
    const bool isText = dynamic_cast<const OzrFlexTextBox*>(cell->item.get()) && cell->Cell().prop.isEditable;
    return isText ? Use::Text : Use::Keys;
}

void FlexCursor::MoveTo(FlexSpot spot, Reveal reveal) {
    const bool isOtherCell = spot.line.row != spot_.line.row || spot.column != spot_.column;
    AcceptRow();
    Store(spot, true, reveal);
    row_ = chosen_ = Row();
    awaited_ = UseOfCell();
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
    return view_.IsRunEdition() && view_.IntegerOf(FlexId::CursorMove) & CursorMove::LineUp;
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
    if (Cell() != cell) return;
    chosen_ = {};
    awaited_ = Use::None;
}

// What deletes the row now may be the answer, however late it comes.
void FlexCursor::OnPressed() {
    if (awaited_ == Use::Keys) awaited_ = Use::Pressed;
}

// A list may be loaded anew after each code, and nobody looks.
void FlexCursor::Advance() {
    MovesDownwards() ? GoToNextRow() : OnArrow(plat::VK_RIGHT);
    const bool isByHand = plat::KeyboardRhythm().IsSingleKey();
    awaited_ = isByHand && awaited_ == Use::Text ? Use::NextText : Use::None;
    view_.CatchUp();
}

// While the view follows

// A cursor whose header line is gone goes to the data, and groups open for a cursor that stands in them. A
// folded root does so only for a script that has asked for the row; else it takes the cursor.
void FlexCursor::FollowLines() {
    const bool opensRoot = std::exchange(opensRoot_, false);
    if (awaited_ == Use::Led) chosen_ = Row(); // which is what he sees
    if (!spot_.Exists() || view_.Lines().Shows(spot_.line)) return;
    spot_.line.header = FlexLine::dataLine;
    const int shown = view_.ShownRowOf(spot_.line.row);
    if (shown != spot_.line.row && !opensRoot) {
        MoveTo({{shown}, spot_.column});
        hasJumped_ = true;
        row_ = chosen_ = {};
    }
    view_.ExpandTo(spot_.line.row);
}

void FlexCursor::Show(Reveal reveal) {
    if (reveal == Reveal::Nothing) return;
    FlexScrolling& scrolling = view_.Scrolling();
    if (spot_.column < 0) scrolling.HScrollTo(0);
    if (!spot_.Exists()) return;
    const FlexLines& lines = view_.Lines();
    const int line = std::min(lines.FirstFrom(spot_.line), lines.Count() - 1);
    const bool isAbove = spot_.line.row < scrolling.TopRow();
    scrolling.RevealLines(reveal != Reveal::Line && isAbove ? lines.FirstOfRow(spot_.line.row) : line, line);
    if (spot_.column >= 0 && !view_.Pointer().IsDragging())
        scrolling.RevealColumn(view_.Layout().data[spot_.column]->DataRect());
}

bool FlexCursor::TakeJump() {
    return std::exchange(hasJumped_, false) || (spot_.IsOnData() && !Cell());
}

FlexRowRef FlexCursor::Row() const {
    return spot_.Exists() ? view_.Table().Rows()[spot_.line.row] : nullptr;
}

std::optional<FlexRowRef> FlexCursor::TakeOtherRow() {
    const FlexEditor* editor = view_.Editing().Editor();
    const FlexRowRef row = editor ? editor->Target().row : Row();
    if (row_ == row) return {};
    return std::exchange(row_, row);
}

void FlexCursor::RaiseMoved() {
    if (!std::exchange(owesMoved_, false)) return;
    view_.PostWithRow(NewEventFor(view_, FlexEvent::CursorMoved),
                      spot_.Exists() ? view_.Table().Rows()[spot_.line.row] : nullptr,
                      spot_.column >= 0 ? spot_.column : FlexPosition::Invalid);
}
