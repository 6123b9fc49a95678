#include "engine/flexview/items/ozr_flex_check_box.h"

#include "engine/display/object/display_host.h"
#include "engine/flexview/view/ozr_flex_view.h"
#include "platform/ui/window/input.h"

namespace {

constexpr int boxSize = 14;

} // namespace

void OzrFlexCheckBox::DrawBox(const FlexDrawInfo& info) const {
    const plat::RECT content = ContentRect(info);
    const int free = content.Height() - boxSize;
    const int top = content.top + (VerticalAlign() == Align::Near  ? 0
                                   : VerticalAlign() == Align::Far ? free
                                                                   : free / 2);
    const auto clip = info.canvas.Clip(info.cellRect);
    info.canvas.Control({content.left, top, content.left + boxSize, top + boxSize}, plat::FrameControl::Check,
                        info.cell->prop.isSelected ? plat::UINT(plat::DFCS_CHECKED) : 0);
}

void OzrFlexCheckBox::DrawCell(const FlexDrawInfo& info) const {
    const plat::COLORREF ground = info.Background(info.rowColor), background = info.Highlighted(ground);
    if (background != info.rowColor) info.canvas.Fill(info.cellRect, background);
    DrawBox(info);
    info.canvas.Text(ShownText(info), Inset(ContentRect(info), boxSize + 2, 0, 0, 0),
                     TextFormat(Align::Near, Align::Center) | info.prefixFormat, info.TextColorOn(ground));
    DrawInnerBorder(info);
    DrawFocus(info);
}

void OzrFlexCheckBox::Toggle(const FlexCellTarget& target) {
    const FlexCellProp& prop = target.Cell().prop;
    if (!prop.isActive) return;
    target.view->SetCellValue(*target.row, Column(), FlexId::Selected, OzrData::OfInteger(!prop.isSelected));
    target.view->RaiseRowEvent(target, FlexEvent::CheckChanged);
}

bool OzrFlexCheckBox::OnLButtonDown(const FlexCellTarget& target, int x) {
    if (x < DataRect().left + handleWidth) Toggle(target);
    return true;
}

bool OzrFlexCheckBox::OnKeyDown(const FlexCellTarget& target, const KeyEventArgs& key) {
    if (!IsPlainKey(key, plat::VK_SPACE)) return false;
    if (target.view->Host().MayPress(&target.Cell())) Toggle(target);
    return true;
}
