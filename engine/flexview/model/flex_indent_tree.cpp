#include "engine/flexview/model/flex_indent_tree.h"

#include "engine/flexview/model/flex_groups.h"

void FlexIndentTree::Rebuild(const FlexTable& table) {
    const FlexColumn* column = table.IndentColumn();
    nodes_.assign(column && column->indents ? static_cast<size_t>(table.RowCount()) : 0, {});
    hidesRows_ = false;
    std::vector<int> path; // from the root to the row before
    for (int row = 0; row < std::ssize(nodes_); row++) {
        const std::string_view parentKey = table.CellAt(row, *column).prop.ParentKey();
        if (parentKey.empty() || StartsAnyGroup(table, row)) path.clear();
        int sibling = -1;
        while (!path.empty() && table.CellAt(path.back(), *column).prop.Key() != parentKey) {
            sibling = path.back();
            path.pop_back();
        }
        if (!path.empty()) {
            const bool isHidden = table.CellAt(path.front(), *column).prop.isFolding;
            nodes_[row] = {
                .depth = static_cast<int>(path.size()), .parent = path.back(), .isHidden = isHidden};
            hidesRows_ |= isHidden;
            if (sibling >= 0) nodes_[sibling].hasLaterSibling = true;
        }
        path.push_back(row);
    }
    LinkLines();
}

void FlexIndentTree::LinkLines() {
    for (Node& node : nodes_) {
        if (node.parent < 0) continue;
        const Node& parent = nodes_[node.parent];
        node.lineAbove = parent.hasLaterSibling ? node.parent : parent.lineAbove;
    }
}

FlexBranch FlexIndentTree::BranchOf(int row) const {
    if (nodes_.empty()) return {};
    FlexBranch branch;
    branch.depth = nodes_[row].depth;
    branch.hasChildren = DepthOf(row + 1) > branch.depth;
    branch.hidesChildren = branch.hasChildren && IsHidden(row + 1);
    for (int at = nodes_[row].hasLaterSibling ? row : nodes_[row].lineAbove; at >= 0;
         at = nodes_[at].lineAbove)
        branch.linesGoingOn.push_back(nodes_[at].depth - 1);
    return branch;
}
