#include "engine/flexview/items/ozr_flex_list_box.h"

#include "engine/flexview/editors/flex_list_editor.h"
#include "engine/flexview/view/ozr_flex_view.h"
#include "platform/ui/window/input.h"

void OzrFlexListBox::ApplyProperties() {
    listData_ = TextOf(FlexId::ListData);
    movesOn_ = IntegerOf(FlexId::AutoCursorMove) != 0;
    OzrFlexData::ApplyProperties();
}

void OzrFlexListBox::DrawCell(const FlexDrawInfo& info) const {
    info.canvas.Fill(info.cellRect, info.Background(FlexColor::white));
    const plat::RECT text = Inset(ContentRect(info), 0, 0, handleWidth, 0);
    info.canvas.Text(ShownText(info), text, TextFormat(Align::Near, Align::Near) | plat::DT_NOPREFIX,
                     info.OwnTextColor());
    const auto clip = info.canvas.Clip(info.cellRect);
    info.canvas.Control({text.right + 1, text.top - 2, text.right + 1 + handleWidth, text.bottom + 2},
                        plat::FrameControl::ScrollDown);
    DrawInnerBorder(info);
    DrawFocus(info, handleWidth + 1);
}

bool OzrFlexListBox::OpenList(const FlexCellTarget& target) {
    if (!target.Cell().prop.isActive) return false;
    target.view->ShowCursorCell(target); // the list wants its room there
    return static_cast<bool>(target.view->Editing().Open(std::make_shared<FlexListEditor>(target)));
}

bool OzrFlexListBox::OnLButtonDown(const FlexCellTarget& target, int x) {
    return x > DataRect().right - handleWidth && OpenList(target);
}

bool OzrFlexListBox::OnKeyDown(const FlexCellTarget& target, const KeyEventArgs& key) {
    return (IsPlainKey(key, plat::VK_F4) || IsPlainKey(key, plat::VK_SPACE)) && OpenList(target);
}
