#include "engine/flexview/items/ozr_flex_button.h"

#include "engine/display/drawing/image_draw.h"
#include "engine/display/object/display_host.h"
#include "engine/flexview/view/ozr_flex_view.h"
#include "platform/ui/services/system.h"
#include "platform/ui/window/input.h"

void OzrFlexButton::DrawCell(const FlexDrawInfo& info) const {
    const plat::COLORREF face = info.Background(plat::GetSysColor(plat::COLOR_BTNFACE));
    if (face != info.rowColor) info.canvas.Fill(info.cellRect, face);
    const int shift = info.isPressed ? 6 : 4;
    info.canvas.Text(ShownText(info), Inset(info.cellRect, shift, shift, 2, 2),
                     TextFormat(Align::Center, Align::Center) | info.prefixFormat,
                     face == info.rowColor ? info.TextColorOn(face) : info.TextColor());
    info.canvas.Border(info.cellRect, info.isPressed ? BorderKind::Sunken : BorderKind::Raised);
    if (info.hasFocus) info.canvas.Focus(Inset(info.cellRect, 2, 2, 2, 2));
}

void OzrFlexButton::Press(const FlexCellTarget& target, Holder holder) {
    if (heldBy_ != Holder::Nobody || !target.Cell().prop.isActive) return;
    target.view->Pointer().Hold(target);
    heldBy_ = holder;
}

void OzrFlexButton::LetGo(const FlexCellTarget& target) {
    if (target.view->Pointer().ShowsPressed() && target.view->Host().MayPress(&target.Cell()))
        target.view->RaiseRowEvent(target, FlexEvent::Pushed);
    target.view->Pointer().LetGoOfCell();
}

bool OzrFlexButton::OnLButtonDown(const FlexCellTarget& target, int) {
    Press(target, Holder::Mouse);
    return true;
}

bool OzrFlexButton::OnKeyDown(const FlexCellTarget& target, const KeyEventArgs& key) {
    if (heldBy_ == Holder::Mouse || !IsPlainKey(key, plat::VK_SPACE)) return false;
    Press(target, Holder::Key);
    return true;
}

void OzrFlexButton::OnMouseMove(const FlexCellTarget& target, plat::POINT point) {
    if (heldBy_ == Holder::Mouse)
        target.view->Pointer().ShowPressed(target.view->GetCellRect(target).Contains(point));
}

void OzrFlexButton::OnLButtonUp(const FlexCellTarget& target) {
    if (heldBy_ == Holder::Mouse) LetGo(target);
}

void OzrFlexButton::OnKeyUp(const FlexCellTarget& target, int virtualKey) {
    if (heldBy_ == Holder::Key && virtualKey == plat::VK_SPACE) LetGo(target);
}
