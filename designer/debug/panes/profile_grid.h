// How often each function was called in a test run, and how long it ran.
#pragma once

#include "designer/debug/panes/output_grid.h"

#include <QStandardItemModel>

class CProfileGrid : public COutputGrid {
public:
    explicit CProfileGrid(Commands& commands);

    bool LoadProfileResult(std::string_view xml); // false, and no rows, for what is no XML
    void Clear() { rows_.setRowCount(0); }
    void OnExport();

private:
    QStandardItemModel rows_;
};
