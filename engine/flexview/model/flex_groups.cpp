#include "engine/flexview/model/flex_groups.h"

#include <algorithm>

namespace {

using Levels = std::vector<const FlexColumn*>;

Levels LevelsOf(const FlexTable& table) {
    Levels levels;
    std::ranges::copy_if(table.Columns(), std::back_inserter(levels), &FlexColumn::IsGroupColumn);
    return levels;
}

bool IsGroupStart(const FlexTable& table, const FlexColumn& column, int row) {
    if (row == 0) return true;
    if (column.groupCount > 0) return row % column.groupCount == 0;
    return table.CellAt(row, column).prop.value.IsNotEqual(table.CellAt(row - 1, column).prop.value);
}

// The number of levels when no group starts in the row.
int FirstStartingLevel(const FlexTable& table, const Levels& levels, int row) {
    const auto starts = [&](const FlexColumn* column) { return IsGroupStart(table, *column, row); };
    return static_cast<int>(std::ranges::find_if(levels, starts) - levels.begin());
}

} // namespace

// From the last row upwards, since a row's state depends on what follows it.
void MarkGroups(const FlexTable& table) {
    const Levels levels = LevelsOf(table);
    if (levels.empty()) return;
    std::vector<bool> isFollowed(levels.size()), isCollapsed(levels.size());
    int startsBelow = -1;
    for (int row = table.RowCount() - 1; row >= 0; row--) {
        const int startsHere = FirstStartingLevel(table, levels, row);
        for (int level = 0; level < std::ssize(levels); level++) {
            FlexGroupState& state = table.CellAt(row, *levels[level]).group;
            const bool isOpen =
                state.starts && !state.isCollapsed; // also when a row of a folded one joins it
            state.starts = startsHere <= level;
            state.ends = startsBelow <= level;
            if (state.ends) isFollowed[level] = startsBelow == level;
            state.isFollowed = isFollowed[level];
            const bool isFolded = !isOpen && (isCollapsed[level] || state.isCollapsed);
            state.isCollapsed = isFolded && state.starts;
            isCollapsed[level] = isFolded && !state.starts;
        }
        startsBelow = startsHere;
    }
}

bool StartsAnyGroup(const FlexTable& table, int row) {
    return std::ranges::any_of(table.Columns(), [&](const FlexColumn* column) {
        return column->IsGroupColumn() && table.CellAt(row, *column).group.starts;
    });
}

bool ExpandToRow(const FlexTable& table, int row) {
    const Levels levels = LevelsOf(table);
    bool wasCollapsed = false;
    for (auto level = levels.rbegin(); level != levels.rend(); ++level) {
        while (!table.CellAt(row, **level).group.starts) row--;
        wasCollapsed |= std::exchange(table.CellAt(row, **level).group.isCollapsed, false);
    }
    return wasCollapsed;
}
