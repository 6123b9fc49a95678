// Grouping headers cut the rows into groups; a group of one header ends all groups of those behind it.
#pragma once

#include "engine/flexview/model/flex_table.h"

// Sets the group state of all their cells. A group stays collapsed when another row comes in front of its
// first.
void MarkGroups(const FlexTable& table);

bool StartsAnyGroup(const FlexTable& table, int row);

// Expands the groups around a row. False: none of them was collapsed.
bool ExpandToRow(const FlexTable& table, int row);
