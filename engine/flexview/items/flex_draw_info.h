// All that a column needs to draw one of its cells.
#pragma once

#include "engine/flexview/items/flex_canvas.h"
#include "engine/flexview/model/flex_indent_tree.h"

class OzrDisplayObjectBase;

struct FlexDrawInfo {
    plat::COLORREF ColorOr(int number, plat::COLORREF standard) const; // the palette's for a number above 0
    plat::COLORREF Background(plat::COLORREF standard) const { return ColorOr(cell->prop.bgColor, standard); }
    plat::COLORREF Highlighted(plat::COLORREF color) const;
    plat::COLORREF OwnTextColor() const { return ColorOr(cell->prop.fgColor, FlexColor::black); }
    // That of the cursor, in its cell; else the cell's own, or the standard one.
    plat::COLORREF TextColor(plat::COLORREF standard = FlexColor::black) const;
    plat::COLORREF TextColorOn(plat::COLORREF ground) const; // white where the cursor's tint makes it dark

    const FlexCanvas& canvas;
    const OzrDisplayObjectBase& paletteHost;
    const FlexBranch& branch;
    const FlexCell* cell = nullptr;
    int rowNumber = 0;
    plat::RECT rowRect{}; // from the cell's line down
    plat::RECT cellRect{};
    int lineHeight = 0; // of a tree header's line
    int fontSize = 0;
    plat::UINT prefixFormat = 0;

    plat::COLORREF rowColor = 0; // without the cursor's tint
    plat::COLORREF cursorColor = 0;
    int cursorTextColor = 0; // a number of the palette
    int opacity = 100;       // of the cell's own colour against the cursor's
    bool isCursorCell = false, hasFocus = false, isPressed = false;
};
