#include "engine/flexview/view/flex_look.h"

#include "engine/flexview/view/ozr_flex_view.h"

namespace {

// A little smaller than its window when it shrinks, so that columns which add up to the width still fit.
DeviceScaler GridScaler(const OzrFlexView& view) {
    const DeviceScaler own = view.Scaler();
    if (!view.IsRunEdition()) return own;
    const auto reduce = [](int factor) {
        constexpr int share = 9950, one = DeviceScaler::one;
        return factor < one ? (factor * share + one / 2) / one : factor;
    };
    return {reduce(own.HorizontalFactor()), reduce(own.VerticalFactor()), reduce(own.FontFactor())};
}

} // namespace

FlexLook FlexLook::Of(OzrFlexView& view, OzrObject* record) {
    constexpr int standardBackground = 114;
    const auto ofRecord = [record](int id) { return record ? IntegerProperty(*record, id) : 0; };
    const int fontSize = view.IntegerOf(DisplayId::FontSize), background = view.IntegerOf(DisplayId::BgColor);
    return {
        .scaler = GridScaler(view),
        .titleHeight = record && view.IntegerOf(FlexId::ShowTitle) ? view.IntegerOf(FlexId::TitleHeight) : 0,
        .heights = {.header = fontSize * 18 / 10, .data = ofRecord(PropertyId::Height)},
        .fontSize = fontSize,
        .showsPrefix = !view.IntegerOf(DisplayId::NoPrefix),
        .background = background ? background : standardBackground,
        .titleBackground = view.IntegerOf(FlexId::TitleBgColor),
        .titleText = view.IntegerOf(FlexId::TitleFgColor),
        .rowBackground = ofRecord(DisplayId::BgColor),
        .cursor = view.IntegerOf(FlexId::CursorColor),
        .cursorText = view.IntegerOf(FlexId::CursorTextColor),
        .stripedOpacity = ofRecord(FlexId::StripedOpacity),
        .cursorLineOpacity = view.IntegerOf(FlexId::CursorLineOpacity),
        .cursorCellOpacity = view.IntegerOf(FlexId::CursorCellOpacity),
    };
}
