// What the properties of a grid and its record said when the view last followed them.
#pragma once

#include "engine/display/scale/device_scaler.h"
#include "engine/flexview/model/flex_lines.h"

class OzrObject;
class OzrFlexView;

struct FlexLook {
    static FlexLook Of(OzrFlexView& view, OzrObject* record);
    bool operator==(const FlexLook&) const = default;

    DeviceScaler scaler;
    int titleHeight = 0; // 0: the band is not shown
    FlexLines::Heights heights;
    int fontSize = 0;
    bool showsPrefix = true;

    // Numbers of the palette, and per cent.
    int background = 0, titleBackground = 0, titleText = 0, rowBackground = 0, cursor = 0, cursorText = 0;
    int stripedOpacity = 100, cursorLineOpacity = 100, cursorCellOpacity = 0;
};
