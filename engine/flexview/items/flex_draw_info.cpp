#include "engine/flexview/items/flex_draw_info.h"

#include "engine/display/object/ozr_display_object_base.h"

plat::COLORREF FlexDrawInfo::ColorOr(int number, plat::COLORREF standard) const {
    return number > 0 && number <= colorRange.high ? paletteHost.GetPaletteColor(number) : standard;
}

plat::COLORREF FlexDrawInfo::Highlighted(plat::COLORREF color) const {
    return BlendColor(color, cursorColor, opacity);
}

plat::COLORREF FlexDrawInfo::TextColor(plat::COLORREF standard) const {
    const plat::COLORREF own = ColorOr(cell->prop.fgColor, standard);
    return isCursorCell ? ColorOr(cursorTextColor, own) : own;
}

plat::COLORREF FlexDrawInfo::TextColorOn(plat::COLORREF ground) const {
    constexpr int middle = 128;
    const bool isDarkened = opacity < 100 && BrightnessOf(Highlighted(ground)) < middle;
    return TextColor(isDarkened ? FlexColor::white : FlexColor::black);
}
