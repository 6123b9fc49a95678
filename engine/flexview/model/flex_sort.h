// Brings the rows of a table into another order. Rows that are equal keep theirs.
#pragma once

#include "engine/flexview/model/flex_table.h"

struct FlexSortKey {
    const FlexColumn* column = nullptr; // null: all rows are equal
    int property = 0;
    bool isDescending = false;
};

void SortRows(FlexTable& table, const FlexSortKey& key);

// Each row is followed by those whose ParentKey is its Key. Rows that no root leads to come last.
void SortRowsAsTree(FlexTable& table, const FlexColumn& indentColumn, const FlexSortKey& siblings);
