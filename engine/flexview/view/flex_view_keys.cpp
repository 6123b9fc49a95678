// Keys go to the cell first, then move the cursor, and are else the form's.
#include "engine/flexview/view/ozr_flex_view.h"
#include "platform/ui/controls/scrollbar.h"
#include "platform/ui/window/input.h"
#include "platform/ui/window/rhythm.h"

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
    if (IsForLostRow(key)) return true;
    const std::optional<FlexCellTarget> cell = cursor_.Cell();
    if (cell && cell->item->OnKeyDown(*cell, key)) {
        ShowCursorCell(*cell);
        return true;
    }
    if (key.virtualKey == plat::VK_RETURN && !key.ctrl && !key.alt && cursor_.OnEnter(key.shift)) return true;
    if (!key.ctrl && !key.shift && MoveByKey(key.virtualKey)) return true;
    return cell && cell->item->OnCtrlKey(*cell, key);
}

// Of codes only one is dropped: nobody looks while they are read.
bool OzrFlexView::IsForLostRow(const KeyEventArgs& key) {
    if (!cursor_.HasLostText() || key.ctrl != key.alt) return false;
    const bool isEnter = key.virtualKey == plat::VK_RETURN;
    if (isEnter && !plat::KeyboardRhythm().IsSingleKey()) cursor_.AcceptRow();
    return isEnter || key.virtualKey == plat::VK_DELETE || !plat::EndsCode(key.virtualKey);
}

// Home and End move only in a text that is being typed.
bool OzrFlexView::WantsKey(const KeyEventArgs& key) {
    const bool isInText = key.virtualKey == plat::VK_HOME || key.virtualKey == plat::VK_END;
    const bool moves = key.virtualKey >= plat::VK_PRIOR && key.virtualKey <= plat::VK_DOWN;
    return key.message == plat::WM_KEYDOWN && moves && !key.ctrl && !key.shift &&
           (!isInText || editing_.Window());
}

bool OzrFlexView::MoveByKey(int key) {
    switch (key) {
    case plat::VK_PRIOR: OnScrolled(scrolling_.OnVerticalScroll(plat::SB_PAGEUP, 0)); return true;
    case plat::VK_NEXT: OnScrolled(scrolling_.OnVerticalScroll(plat::SB_PAGEDOWN, 0)); return true;
    default: return cursor_.OnArrow(key);
    }
}

void OzrFlexView::OnKeyOfEditor(int arrow) {
    if (!plat::IsKeyDown(plat::VK_CONTROL)) cursor_.OnArrow(arrow);
    CatchUp();
}
