// The columns as the view shows them, from left to right. It holds their items, also those deleted since.
#pragma once

#include "engine/flexview/items/ozr_flex_data.h"

struct FlexLook;

struct FlexLayout {
    static FlexLayout Of(const OzrObject* record, const FlexLook& look); // gives each item its rectangles

    // The points count from the corner of the client area.
    OzrFlexItem* TitleAt(plat::POINT point, int scroll) const;
    OzrFlexItem* BorderAt(plat::POINT point,
                          int scroll) const; // the item that it ends, when it can be dragged

    std::vector<NodeRef<OzrFlexItem>> titles, resizable;
    std::vector<NodeRef<OzrFlexData>> headers, data;
    int fixedWidth = 0, scrollWidth = 0;
};
