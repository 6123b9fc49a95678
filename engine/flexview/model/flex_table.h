// The values of a grid: rows with one cell for each column. It knows no window and no script object.
#pragma once

#include "engine/flexview/model/flex_row_list.h"

class FlexTable {
public:
    const FlexRowList& Rows() const { return rows_; }
    int RowCount() const { return rows_.Count(); }
    FlexCell& CellAt(int row, const FlexColumn& column) const { return rows_[row]->CellOf(column); }

    // Columns that stay keep their cells. All of them, the old ones too, must live until this returns.
    void SetColumns(std::vector<FlexColumn*> columns);
    std::span<FlexColumn* const> Columns() const { return columns_; }
    const FlexColumn* IndentColumn() const; // null: there is none

    bool InsertRows(int index, int count); // false: there is not enough memory, and nothing has changed
    void DeleteRow(int index);
    void DeleteAllRows();
    void ForgetDeletedRows() { rows_.ForgetDeleted(); }
    void Reorder(std::span<const int> order);

    // A property that cells of this kind do not keep is passed over.
    void SetCellValue(FlexRowEntry& row, const FlexColumn& column, int id, const OzrData& value,
                      const OzrLocale& locale);
    void SetColumnValue(FlexColumn& column, int id, const OzrData& value, const OzrLocale& locale);

    // Whether groups, the tree or the lines may differ from when it was last asked.
    bool TakeStructureChange() { return std::exchange(hasNewStructure_, false); }
    void MarkStructureChanged() { hasNewStructure_ = true; }

private:
    std::vector<FlexColumn*> columns_;
    FlexRowList rows_;
    bool hasNewStructure_ = true;
};
