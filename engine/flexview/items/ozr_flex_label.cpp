#include "engine/flexview/items/ozr_flex_label.h"

#include "engine/flexview/view/ozr_flex_view.h"

#include <algorithm>

void OzrFlexLabel::DrawCell(const FlexDrawInfo& info) const {
    const plat::COLORREF ground = info.Background(info.rowColor);
    info.canvas.Fill(info.cellRect, info.Highlighted(ground));
    const plat::Text text = ShownText(info);
    plat::UINT format = TextFormat(Align::Near, Align::Near) | plat::DT_WORDBREAK | info.prefixFormat;
    if (VerticalAlign() == Align::Standard) format &= ~plat::DT_SINGLELINE;
    info.canvas.Text(text, DrawImage(info, ContentRect(info), text, false), format, info.TextColorOn(ground));
    DrawInnerBorder(info);
    DrawFocus(info);
}

void OzrFlexILabel::ApplyProperties() {
    isFoldable_ = IntegerOf(FlexId::Foldable) != 0;
    Column().indents = IntegerOf(FlexId::Indent) != 0;
    OzrFlexLabel::ApplyProperties();
}

int OzrFlexILabel::LeftOfDepth(const FlexDrawInfo& info, int depth) const {
    constexpr int foldWidth = 14, step = 12;
    return info.cellRect.left + (isFoldable_ ? foldWidth : 0) + step * std::min(depth, sizeRange.high);
}

void OzrFlexILabel::DrawTreeLines(const FlexDrawInfo& info) const {
    const plat::RECT& cell = info.cellRect;
    const FlexBranch& branch = info.branch;
    const auto lineAt = [&](int depth) { return std::min(LeftOfDepth(info, depth) + 4, cell.right); };
    const int x = lineAt(branch.depth - 1), middle = cell.top + cell.Height() / 2;
    bool goesOn = false;
    for (const int depth : branch.linesGoingOn) {
        goesOn |= depth == branch.depth - 1;
        if (lineAt(depth) < cell.right)
            info.canvas.DottedLine({lineAt(depth), cell.top}, {lineAt(depth), cell.bottom});
    }
    if (x >= cell.right) return;
    if (!goesOn) info.canvas.DottedLine({x, cell.top}, {x, middle});
    info.canvas.DottedLine({x + 1, middle}, {LeftOfDepth(info, branch.depth) - 2, middle});
}

void OzrFlexILabel::DrawCell(const FlexDrawInfo& info) const {
    const plat::RECT& cell = info.cellRect;
    const FlexBranch& branch = info.branch;
    const auto clip = info.canvas.Clip(cell);
    const plat::COLORREF ground = info.Background(info.rowColor);
    info.canvas.Fill(cell, info.Highlighted(ground));
    const plat::Text text = ShownText(info);
    plat::RECT content = ContentRect(info);
    content.left = LeftOfDepth(info, branch.depth);
    info.canvas.Text(text, DrawImage(info, content, text, false),
                     LineFormat(Align::Near, Align::Near, VerticalAlign(), Align::Center) | plat::DT_NOPREFIX,
                     info.TextColorOn(ground));
    if (branch.depth > 0) {
        DrawTreeLines(info);
    } else if (isFoldable_) {
        const FoldMark mark = branch.hidesChildren ? FoldMark::Plus : FoldMark::Minus;
        info.canvas.FoldBox({cell.left + 2, cell.top + (cell.Height() - 5) / 2},
                            branch.hasChildren ? mark : FoldMark::Empty);
    }
    DrawBorder(info, cell);
    DrawFocus(info);
}

bool OzrFlexILabel::OnLButtonDown(const FlexCellTarget& target, int x) {
    const FlexBranch branch = target.view->BranchOf(*target.row);
    if (!isFoldable_ || x > DataRect().left + handleWidth || branch.depth > 0) return false;
    const bool folds = branch.hasChildren && !target.Cell().prop.isFolding;
    target.view->SetCellValue(*target.row, Column(), FlexId::Folding, OzrData::OfInteger(folds));
    return true;
}
