// Keys go to the cell first, then move the cursor, and are else the form's.
#include "engine/flexview/view/ozr_flex_view.h"
#include "platform/ui/controls/scrollbar.h"
#include "platform/ui/window/input.h"

bool OzrFlexView::OnKeyDown(const KeyEventArgs& key) {
    CatchUp();
    const bool isTaken = TakeKey(key);
    CatchUp();
    if (isTaken) return true;
    const bool isForForm = OzrDisplayObjectMethod::OnKeyDown(key);
    if (isForForm) plat::DropCharacters(); // else they would open an editor
    return isForForm;
}

bool OzrFlexView::TakeKey(const KeyEventArgs& key) {
    if (const auto held = pointer_.Held(); held && held->item->OnKeyDown(*held, key)) return true;
    if (key.direction) return false;
    const std::optional<FlexCellTarget> cell = CursorCell();
    if (cell && cell->item->OnKeyDown(*cell, key)) return true;
    if (key.virtualKey == plat::VK_RETURN && !key.ctrl && !key.alt && MoveByEnter(key.shift)) return true;
    if (!key.ctrl && !key.shift && MoveByKey(key.virtualKey)) return true;
    return cell && cell->item->OnCtrlKey(*cell, key);
}

bool OzrFlexView::MoveByKey(int key) {
    using enum FlexCursorMoves::Direction;
    switch (key) {
    case plat::VK_LEFT: MoveCursor(Moves().AcrossColumns(cursor_, Back)); return true;
    case plat::VK_RIGHT: MoveCursor(Moves().AcrossColumns(cursor_, On)); return true;
    case plat::VK_UP: MoveCursor(Moves().AcrossLines(cursor_, Back)); return true;
    case plat::VK_DOWN: MoveCursor(Moves().AcrossLines(cursor_, On)); return true;
    case plat::VK_PRIOR: OnScrolled(scrolling_.OnVerticalScroll(plat::SB_PAGEUP, 0)); return true;
    case plat::VK_NEXT: OnScrolled(scrolling_.OnVerticalScroll(plat::SB_PAGEDOWN, 0)); return true;
    default: return false;
    }
}

bool OzrFlexView::MovesDownwards() {
    return IsRunEdition() && IntegerOf(FlexId::CursorMove) & CursorMove::LineUp;
}

bool OzrFlexView::MoveByEnter(bool shift) {
    if (!(IntegerOf(FlexId::CursorMove) & CursorMove::Enter)) return false;
    if (MovesDownwards()) return !shift && MoveByKey(plat::VK_DOWN);
    return MoveByKey(shift ? plat::VK_LEFT : plat::VK_RIGHT);
}

void OzrFlexView::OnKeyOfEditor(int arrow) {
    if (!plat::IsKeyDown(plat::VK_CONTROL)) MoveByKey(arrow);
    CatchUp();
}

void OzrFlexView::AdvanceCursor() {
    MoveByKey(MovesDownwards() ? plat::VK_DOWN : plat::VK_RIGHT);
    CatchUp();
}
