#include "engine/flexview/model/flex_lines.h"

#include <algorithm>

void FlexLines::Rebuild(const FlexTable& table, const FlexIndentTree& tree, Heights heights) {
    heights_ = heights;
    lines_.clear();
    if (!tree.HidesRows() && std::ranges::none_of(table.Columns(), &FlexColumn::UsesGroupLine)) {
        count_ = table.RowCount();
        total_ = int64_t(count_) * heights.data;
        return;
    }
    total_ = 0;
    const FlexColumn* collapsed = nullptr;
    for (int row = 0; row < table.RowCount(); row++) {
        if (!collapsed && !tree.IsHidden(row)) collapsed = AddLinesOf(table, row);
        if (collapsed && table.CellAt(row, *collapsed).group.ends) collapsed = nullptr;
    }
    count_ = static_cast<int>(lines_.size());
}

void FlexLines::Add(FlexLine line) {
    lines_.push_back({line, total_});
    total_ += line.IsData() ? heights_.data : heights_.header;
}

// Answers the header whose collapsed group ends the row early.
const FlexColumn* FlexLines::AddLinesOf(const FlexTable& table, int row) {
    int header = -1;
    for (const FlexColumn* column : table.Columns()) {
        header += column->IsHeader();
        if (!column->UsesGroupLine()) continue;
        const FlexGroupState& group = table.CellAt(row, *column).group;
        if (group.starts) Add({row, header});
        if (group.isCollapsed) return column;
    }
    Add({row});
    return nullptr;
}

int64_t FlexLines::TopOf(int index) const {
    if (index >= count_) return total_;
    return IsPlain() ? int64_t(index) * heights_.data : lines_[index].top;
}

int FlexLines::FirstFrom(FlexLine line) const {
    if (IsPlain()) return std::clamp(line.row, 0, count_);
    return static_cast<int>(std::ranges::lower_bound(lines_, line, {}, &Entry::line) - lines_.begin());
}

int FlexLines::FirstAtOrBelow(int64_t y) const {
    if (y <= 0) return 0;
    if (y > total_) return count_;
    if (IsPlain()) return static_cast<int>((y + heights_.data - 1) / heights_.data);
    return static_cast<int>(std::ranges::lower_bound(lines_, y, {}, &Entry::top) - lines_.begin());
}

int FlexLines::Covering(int64_t y) const {
    return y < 0 || y >= total_ ? count_ : FirstAtOrBelow(y + 1) - 1;
}

bool FlexLines::Shows(FlexLine line) const {
    const int index = FirstFrom(line);
    return index < count_ && At(index) == line;
}
