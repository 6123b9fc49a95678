// A copy of the rows that are on the screen. Painting reads nothing else of the table, so what a script does
// to it shows when the view follows, and not half of it before.
#pragma once

#include "engine/flexview/view/flex_cursor_moves.h"
#include "platform/base/types.h"

#include <memory>

class OzrFlexView;

struct FlexShownRow {
    std::weak_ptr<const void> row; // to recognise it
    int index = 0;
    int top = 0, bottom = 0; // in the client area
    bool hasDataLine = true;
    FlexBranch branch;
    std::vector<FlexCell> headers, data; // as in the layout
    int pressedColumn = -1;
};

struct FlexPage {
    std::vector<FlexShownRow> rows;
    FlexSpot cursor;
    int offset = 0;

    bool ShowsCursor() const { // also before the first picture
        return rows.empty() ||
               (cursor.line.row >= rows.front().index && cursor.line.row <= rows.back().index);
    }
};

void PaintFlexView(OzrFlexView& view, const FlexPage& page, plat::HDC dc);
