// How the view follows: items, lines, cursor, scroll bars, and at last the picture.
#include "engine/flexview/items/ozr_flex_record.h"
#include "engine/flexview/model/flex_groups.h"
#include "engine/flexview/view/ozr_flex_view.h"
#include "platform/base/system/users_work.h"
#include "platform/ui/services/ime.h"

#include <algorithm>

bool OzrFlexView::Update() {
    if (TakePending(Scale)) FollowScale();
    FollowPlace();
    const OzrFlexRecord* record = FindRecord();
    changes_.items |= record && record->IsChanged();
    changes_.picture = true;
    CatchUp();
    table_.ForgetDeletedRows();
    if (const std::optional<int> row = std::exchange(wantedTopRow_, std::nullopt)) {
        OnScrolled(scrolling_.ScrollToLine(lines_.FirstOfRow(*row)));
        CatchUp();
    }
    cursor_.RaiseMoved();
    return OzrDisplayObjectMethod::Update();
}

void OzrFlexView::CatchUp() {
    const plat::HWND window = GetWindowHandle();
    if (!changes_.picture || !window) return;
    Changes changes = std::exchange(changes_, {.picture = false, .items = false, .layout = false});
    const plat::RECT frame = plat::GetWindowRect(window);
    const plat::SIZE size{frame.Width(), frame.Height()};
    if (std::exchange(windowSize_, size) != size) changes.reveal = FlexCursor::Reveal::Line;

    // The user's next input may be the first to see what a timer has changed.
    const plat::UsersWork work(changes.isUnasked ? plat::UsersWork::Cause() : plat::UsersWork::Now());
    FollowItems(changes);
    FollowRows();
    cursor_.FollowLines();
    const bool hasOtherRows = changes.reveal == FlexCursor::Reveal::IfShown;
    if (hasOtherRows) KeepTopRow();
    scrolling_.Fit(window, {IntegerOf(FlexId::HScroll), IntegerOf(FlexId::VScroll)});
    if (!hasOtherRows || page_.ShowsCursor()) cursor_.Show(changes.reveal);
    scrolling_.MoveThumbs(window);
    TakePage();
    FollowInput();
}

void OzrFlexView::FollowItems(const Changes& changes) {
    OzrFlexRecord* record = FindRecord();
    FollowColumns();
    if (record && changes.items)
        for (OzrFlexItem* item : FlexItemsBelow(*record)) item->ApplyProperties();
    const FlexLook before = std::exchange(look_, FlexLook::Of(*this, record));
    if (changes.layout || look_.titleHeight != before.titleHeight || look_.heights != before.heights)
        layout_ = FlexLayout::Of(record, look_);
}

void OzrFlexView::FollowRows() {
    const bool hasNewStructure = table_.TakeStructureChange();
    if (hasNewStructure) {
        MarkGroups(table_);
        tree_.Rebuild(table_);
    }
    if (hasNewStructure || look_.heights != lines_.LineHeights())
        lines_.Rebuild(table_, tree_, look_.heights);
}

void OzrFlexView::RevealCursor(FlexCursor::Reveal reveal) {
    if (reveal == FlexCursor::Reveal::Nothing) return;
    if (reveal != FlexCursor::Reveal::IfShown || changes_.reveal == FlexCursor::Reveal::Nothing)
        changes_.reveal = reveal;
    FollowSoon();
}

// Rows that come or go above leave the others where they are, below the user's finger. Who looks at the first
// row sees the new ones.
void OzrFlexView::KeepTopRow() {
    if (page_.rows.empty() || page_.rows[0].index == 0) return;
    for (const FlexShownRow& each : page_.rows) {
        const auto row = std::static_pointer_cast<const FlexRowEntry>(each.row.lock());
        if (row && !row->IsDeleted())
            return scrolling_.OnRowsMoved(table_.Rows().IndexOf(*row) - page_.rows[0].index);
    }
}

void OzrFlexView::ShowCursorCell(const FlexCellTarget& cell) {
    RevealCursor(FlexCursor::Reveal::Line);
    CatchUp();
    if (cell.IsAlive()) ReturnIntoView(GetCellRect(cell));
}

void OzrFlexView::ExpandTo(int row) {
    if (tree_.IsHidden(row)) {
        FlexRowEntry& root = *table_.Rows()[tree_.ShownRowOf(row)];
        SetCellValue(root, *table_.IndentColumn(), FlexId::Folding, OzrData::OfInteger(false));
        FollowRows();
    }
    if (ExpandToRow(table_, row)) lines_.Rebuild(table_, tree_, look_.heights);
}

void OzrFlexView::ShowButtonsReleased() {
    for (FlexShownRow& row : page_.rows) row.pressedColumn = -1;
    Repaint();
}

// Whatever holds on to a cell or a column lets go when that is gone.
void OzrFlexView::FollowInput() {
    pointer_.Follow();
    editing_.Follow(cursor_.TakeJump());
    const std::optional<FlexCellTarget> cursorCell = cursor_.Cell();
    const bool takesText = cursorCell && cursorCell->item->TakesInputMethod(cursorCell->Cell().prop);
    if (std::exchange(takesInputMethod_, takesText) != takesText)
        plat::SetImeMode(GetWindowHandle(), takesText ? plat::IME_OPEN : plat::IME_CLOSE);
}

FlexShownRow OzrFlexView::CopyRow(int firstLine) const {
    FlexShownRow shown;
    shown.index = lines_.At(firstLine).row;
    shown.top = scrolling_.ClientTopOf(firstLine);
    shown.bottom = scrolling_.ClientTopOf(lines_.FirstOfRow(shown.index + 1));
    shown.hasDataLine = lines_.Shows({shown.index});
    shown.branch = tree_.BranchOf(shown.index);
    const FlexRowRef& row = table_.Rows()[shown.index];
    shown.row = row;
    for (const auto& item : layout_.headers) shown.headers.push_back(row->CellOf(item->Column()));
    for (const auto& item : layout_.data) {
        if (pointer_.ShowsPressed(row, *item)) shown.pressedColumn = static_cast<int>(shown.data.size());
        shown.data.push_back(row->CellOf(item->Column()));
    }
    return shown;
}

void OzrFlexView::TakePage() {
    page_ = {.rows = {}, .cursor = cursor_.Spot(), .offset = scrolling_.Offset()};
    for (int y = look_.titleHeight; y <= scrolling_.ClientSize().cy; y = page_.rows.back().bottom) {
        const int line = lines_.Covering(scrolling_.ContentY(y));
        if (line == lines_.Count()) break;
        page_.rows.push_back(CopyRow(lines_.FirstOfRow(lines_.At(line).row)));
    }
    Repaint();
}

plat::RECT OzrFlexView::GetCellRect(const FlexCellTarget& target) const {
    const FlexLine line{table_.Rows().IndexOf(*target.row)};
    const int index = lines_.FirstFrom(line), top = scrolling_.ClientTopOf(index);
    if (!lines_.Shows(line) || index < scrolling_.TopLine() || top > scrolling_.ClientSize().cy) return {};
    plat::RECT cell = target.item->DataRect().MovedBy(-scrolling_.Offset(), top);
    cell.left = std::max(cell.left, layout_.fixedWidth); // headers lie above the rest
    return cell.IsEmpty() ? plat::RECT() : look_.scaler.ScaleRect(cell);
}
