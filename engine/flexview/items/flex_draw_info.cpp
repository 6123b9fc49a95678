#include "engine/flexview/items/flex_draw_info.h"

#include "engine/display/object/ozr_display_object_base.h"

plat::COLORREF FlexDrawInfo::ColorOr(int number, plat::COLORREF standard) const {
    return number > 0 && number <= colorRange.high ? paletteHost.GetPaletteColor(number) : standard;
}

plat::COLORREF FlexDrawInfo::Highlighted(plat::COLORREF color) const {
    return BlendColor(color, cursorColor, opacity);
}

plat::COLORREF FlexDrawInfo::TextColor() const {
    return isCursorCell ? ColorOr(cursorTextColor, OwnTextColor()) : OwnTextColor();
}
