// Where the cursor stands, and where the keys lead it.
#pragma once

#include "engine/flexview/model/flex_lines.h"

struct FlexLayout;

struct FlexSpot {
    bool Exists() const { return line.row >= 0; }
    bool IsOnData() const { return Exists() && line.IsData(); }
    bool operator==(const FlexSpot&) const = default;

    FlexLine line;
    int column = -1; // among the data columns
};

// Each answers the same cursor when it cannot move.
class FlexCursorMoves {
public:
    enum Direction { Back = -1, On = 1 };

    FlexCursorMoves(const FlexLines& lines, const FlexLayout& layout, int cursorMove);

    FlexSpot AcrossLines(FlexSpot from, Direction direction) const;
    FlexSpot AcrossRows(FlexSpot from, Direction direction) const; // passes over the lines of groups
    FlexSpot AcrossColumns(FlexSpot from, Direction direction) const;

private:
    int NextColumn(int from, Direction direction) const; // -1: none

    const FlexLines& lines_;
    const FlexLayout& layout_;
    bool skipsLabels_, feedsLines_;
};
