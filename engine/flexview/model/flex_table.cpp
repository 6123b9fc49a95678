#include "engine/flexview/model/flex_table.h"

#include "engine/flexview/model/flex_members.h"
#include "platform/base/system/memory_load.h"

#include <algorithm>

namespace {

bool ShapesStructure(const FlexColumn& column, int id) {
    if (id == FlexId::Value) return column.IsGroupColumn();
    return id == FlexId::Key || id == FlexId::ParentKey || id == FlexId::Folding;
}

// The system promises more memory than it has and ends the program that uses it, so big wishes are measured.
bool FitsInMemory(size_t rows, size_t columns) {
    constexpr size_t trifle = 16 << 20, besideCells = 2 * sizeof(FlexRowEntry) + 2 * sizeof(FlexRowRef);
    const size_t bytes = rows * (besideCells + columns * sizeof(FlexCell));
    return bytes < trifle || bytes < plat::AvailableMemoryBytes();
}

} // namespace

void FlexTable::SetColumns(std::vector<FlexColumn*> columns) {
    if (columns == columns_) return;
    for (int index = 0; index < RowCount(); index++) {
        FlexRowEntry& row = *rows_[index];
        std::vector<FlexCell> cells;
        cells.reserve(columns.size());
        for (const FlexColumn* column : columns)
            cells.push_back(column->slot < 0 ? FlexCell{column->initial, {}}
                                             : std::move(row.CellOf(*column)));
        row.cells_ = std::move(cells);
    }
    for (FlexColumn* column : columns_) column->slot = -1;
    columns_ = std::move(columns);
    for (int slot = 0; FlexColumn * column : columns_) column->slot = slot++;
    MarkStructureChanged();
}

const FlexColumn* FlexTable::IndentColumn() const {
    const auto found = std::ranges::find(columns_, FlexKind::IndentLabel, &FlexColumn::kind);
    return found == columns_.end() ? nullptr : *found;
}

bool FlexTable::InsertRows(int index, int count) {
    constexpr int mostRows = INT32_MAX / 2;
    if (count > mostRows - RowCount() || !FitsInMemory(static_cast<size_t>(count), columns_.size()))
        return false;
    try {
        std::vector<FlexCell> cells;
        for (const FlexColumn* column : columns_) cells.push_back({column->initial, {}});
        std::vector<FlexRowRef> rows(static_cast<size_t>(count));
        for (FlexRowRef& row : rows) row = std::make_shared<FlexRowEntry>(cells);
        rows_.Insert(index, rows);
    } catch (const std::bad_alloc&) {
        return false;
    }
    MarkStructureChanged();
    return true;
}

void FlexTable::DeleteRow(int index) {
    rows_.Delete(index);
    MarkStructureChanged();
}

void FlexTable::DeleteAllRows() {
    rows_.DeleteAll();
    MarkStructureChanged();
}

void FlexTable::Reorder(std::span<const int> order) {
    rows_.Reorder(order);
    MarkStructureChanged();
}

void FlexTable::SetCellValue(FlexRowEntry& row, const FlexColumn& column, int id, const OzrData& value,
                             const OzrLocale& locale) {
    if (!FlexCellProp::Keeps(column.kind, id)) return;
    FlexCell& cell = row.CellOf(column);
    const OzrData before = cell.prop.value;
    cell.prop.SetValue(id, value, locale);
    if (column.IsGroupColumn() && cell.prop.value.IsNotEqual(before))
        cell.group.starts = false; // the group that it joins stays as it was
    hasNewStructure_ |= ShapesStructure(column, id);
}

void FlexTable::SetColumnValue(FlexColumn& column, int id, const OzrData& value, const OzrLocale& locale) {
    if (column.slot < 0 || !FlexCellProp::Keeps(column.kind, id)) return;
    column.initial.SetValue(id, value, locale);
    for (int index = 0; index < RowCount(); index++) SetCellValue(*rows_[index], column, id, value, locale);
}
