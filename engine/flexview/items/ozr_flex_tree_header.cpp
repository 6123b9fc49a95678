#include "engine/flexview/items/ozr_flex_tree_header.h"

#include "engine/flexview/view/ozr_flex_view.h"
#include "platform/ui/window/input.h"

namespace {

constexpr int boxLeft = 5, boxMiddle = FlexCanvas::foldBoxSize / 2;

} // namespace

void OzrFlexTHeader::ApplyProperties() {
    isFoldable_ = IntegerOf(FlexId::Foldable) != 0;
    style_ = static_cast<Style>(IntegerOf(FlexId::BgStyle));
    OzrFlexGHeader::ApplyProperties();
}

int OzrFlexTHeader::LeftEdge(const FlexDrawInfo& info) const {
    return style_ == Style::Line || style_ == Style::Fill ? info.rowRect.left : info.cellRect.left;
}

void OzrFlexTHeader::DrawRowBackground(const FlexDrawInfo& info) const {
    const bool starts = info.cell->group.starts;
    if (style_ == Style::None || (!starts && !CoversColumn())) return;
    const plat::RECT& row = info.rowRect;
    const int left = LeftEdge(info), belowLine = row.top + (starts ? info.lineHeight : 0);
    info.canvas.Fill({left, row.top, row.right, belowLine}, info.Highlighted(FaceColor(info)));
    if (CoversColumn()) info.canvas.Fill({left, belowLine, info.cellRect.right, row.bottom}, FaceColor(info));
    if (Border()) DrawFrame(info);
}

void OzrFlexTHeader::DrawFrame(const FlexDrawInfo& info) const {
    const FlexGroupState& group = info.cell->group;
    const plat::RECT& row = info.rowRect;
    const int belowLine = row.top + (group.starts ? info.lineHeight : 0);
    plat::RECT frame{LeftEdge(info), row.top, row.right,
                     group.isCollapsed || !CoversColumn() ? belowLine : row.bottom};
    const auto clip = info.canvas.Clip(frame);
    if (CoversColumn()) info.canvas.Exclude({info.cellRect.right, belowLine, row.right, row.bottom});
    if (!group.starts) frame.top -= outOfSight;
    if (style_ == Style::Panel && !group.isCollapsed && !group.ends) frame.bottom += outOfSight;
    DrawBorder(info, frame);
}

void OzrFlexTHeader::DrawCell(const FlexDrawInfo& info) const {
    const FlexGroupState& group = info.cell->group;
    const plat::RECT& row = info.rowRect;
    const plat::POINT box{info.cellRect.left + boxLeft,
                          row.top + (info.lineHeight - FlexCanvas::foldBoxSize) / 2};
    const plat::POINT middle{box.x + boxMiddle, box.y + boxMiddle};
    if (group.isFollowed || group.starts)
        info.canvas.Line({middle.x, row.top}, {middle.x, group.isFollowed ? row.bottom : middle.y},
                         FlexColor::gray);
    if (!group.starts) return;
    DrawGroupTitle(info);
    if (isFoldable_) {
        info.canvas.FoldBox(box, group.isCollapsed ? FoldMark::Plus : FoldMark::Minus);
    } else {
        info.canvas.Line(middle, {box.x + FlexCanvas::foldBoxSize + 1, middle.y}, FlexColor::gray);
    }
}

void OzrFlexTHeader::DrawGroupTitle(const FlexDrawInfo& info) const {
    constexpr int standardIndent = 10;
    const int indent = info.fontSize ? info.fontSize : standardIndent;
    const plat::RECT& row = info.rowRect;
    const plat::RECT area{info.cellRect.left + boxLeft + FlexCanvas::foldBoxSize + indent, row.top + 2,
                          row.right - 2, row.top + info.lineHeight - 2};
    const plat::Text text = Caption(info);
    info.canvas.Text(text, DrawImage(info, area, text, false),
                     TextFormat(Align::Near, Align::Center) | info.prefixFormat,
                     style_ == Style::None ? info.TextColor() : info.TextColorOn(FaceColor(info)));
    if (info.isCursorCell) info.canvas.Focus(Inset(area, -indent / 2, 0, 0, 0));
}

bool OzrFlexTHeader::OnLButtonDown(const FlexCellTarget& target, int x) {
    if (!isFoldable_ || x >= DataRect().left + handleWidth) return false;
    target.view->Collapse(target, !target.Cell().group.isCollapsed);
    return true;
}

bool OzrFlexTHeader::OnKeyDown(const FlexCellTarget& target, const KeyEventArgs& key) {
    const bool folds = IsPlainKey(key, plat::VK_LEFT);
    if (!isFoldable_ || (!folds && !IsPlainKey(key, plat::VK_RIGHT))) return false;
    target.view->Collapse(target, folds);
    return true;
}
