#include "engine/display/image_draw.h"

#include "engine/display/display_members.h"

namespace {

int CellOf(int property, int otherwise) {
    return property >= Align::Near && property <= Align::Far ? property - Align::Near : otherwise;
}

} // namespace

ImageDrawBase::Cells ImageDrawBase::ResolveAlignment(int horizontalAlign, int verticalAlign,
                                                     int horizontalPlace, int verticalPlace,
                                                     bool centersByDefault) {
    constexpr int columns = 3;
    const int standard = centersByDefault ? 1 : 0;
    return {.placement = CellOf(verticalPlace, 1) * columns + CellOf(horizontalPlace, 0),
            .alignment = CellOf(verticalAlign, standard) * columns + CellOf(horizontalAlign, standard)};
}

bool ImageDrawDisplay::FirstCharFits(plat::HDC dc, plat::TextView text, int width) {
    if (text.empty()) return false;
    const bool isPair = text.size() > 1 && text[0] >= 0xD800 && text[0] < 0xDC00;
    return plat::GetTextExtent(dc, text.substr(0, isPair ? 2 : 1)).cx < width;
}
