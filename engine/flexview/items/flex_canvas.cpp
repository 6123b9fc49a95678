#include "engine/flexview/items/flex_canvas.h"

#include "engine/display/drawing/image_draw.h"
#include "engine/display/object/display_members.h"

#include <algorithm>

plat::COLORREF BlendColor(plat::COLORREF first, plat::COLORREF second, int percent) {
    const auto mix = [&](int (*channel)(plat::COLORREF)) {
        return std::clamp((channel(first) * percent + channel(second) * (100 - percent)) / 100, 0, 255);
    };
    return plat::RGB(mix(plat::GetRValue), mix(plat::GetGValue), mix(plat::GetBValue));
}

int BrightnessOf(plat::COLORREF color) {
    return (299 * plat::GetRValue(color) + 587 * plat::GetGValue(color) + 114 * plat::GetBValue(color)) /
           1000;
}

plat::UINT LineFormat(int horizontal, int standardHorizontal, int vertical, int standardVertical) {
    constexpr plat::UINT across[] = {plat::DT_LEFT, plat::DT_CENTER, plat::DT_RIGHT};
    constexpr plat::UINT down[] = {plat::DT_TOP, plat::DT_VCENTER, plat::DT_BOTTOM};
    const auto side = [](int align, int standard) {
        return (align >= Align::Near && align <= Align::Far ? align : standard) - Align::Near;
    };
    return plat::DT_SINGLELINE | across[side(horizontal, standardHorizontal)] |
           down[side(vertical, standardVertical)];
}

void FlexCanvas::Exclude(const plat::RECT& area) const {
    const plat::RECT pixels = Pixels(area);
    plat::ExcludeClipRect(dc_, pixels.left, pixels.top, pixels.right, pixels.bottom);
}

void FlexCanvas::Fill(const plat::RECT& area, plat::COLORREF color) const {
    if (!area.IsEmpty()) plat::FillRect(dc_, Pixels(area), color);
}

void FlexCanvas::Line(plat::POINT from, plat::POINT to, plat::COLORREF color) const {
    const plat::SelectScope pen(dc_, plat::SolidPen(color));
    plat::Polyline(dc_, {scaler_.ScalePoint(from), scaler_.ScalePoint(to)});
}

void FlexCanvas::DottedLine(plat::POINT from, plat::POINT to) const {
    const plat::POINT end = scaler_.ScalePoint(to),
                      step = from.y == to.y ? plat::POINT{1, 0} : plat::POINT{0, 1};
    for (plat::POINT at = scaler_.ScalePoint(from); at.x < end.x || at.y < end.y;
         at = {at.x + step.x, at.y + step.y})
        if ((at.x + at.y) % 2 == 0) plat::InvertRect(dc_, {at.x, at.y, at.x + 1, at.y + 1});
}

void FlexCanvas::GridFrame(const plat::RECT& area) const {
    plat::FrameRect(dc_, Inset(Pixels(area), 0, 0, -1, -1),
                    plat::GetStockObject(plat::StockBrush::LightGray));
}

void FlexCanvas::Border(const plat::RECT& area, int kind) const {
    ImageDrawDisplay(dc_).DrawBorder(Pixels(area), BorderShape::Box, kind);
}

void FlexCanvas::Focus(const plat::RECT& area) const {
    if (!area.IsEmpty()) plat::DrawFocusRect(dc_, Pixels(area));
}

void FlexCanvas::Control(const plat::RECT& area, plat::FrameControl kind, plat::UINT state) const {
    plat::DrawFrameControl(dc_, Pixels(area), kind, state);
}

// An odd number of pixels at every scale, so that the sign stands in the middle.
void FlexCanvas::FoldBox(plat::POINT corner, FoldMark mark) const {
    const plat::POINT half = scaler_.ScalePoint({foldBoxSize / 2, foldBoxSize / 2});
    const auto [x, y] = scaler_.ScalePoint({corner.x + foldBoxSize / 2, corner.y + foldBoxSize / 2});
    const plat::RECT box{x - half.x, y - half.y, x + half.x + 1, y + half.y + 1};
    plat::FillRect(dc_, box, mark == FoldMark::Empty ? FlexColor::lightGray : FlexColor::gray);
    plat::FillRect(dc_, Inset(box, 1, 1, 1, 1), FlexColor::white);
    const plat::RECT sign = Inset(box, 2, 2, 2, 2);
    if (mark != FoldMark::Empty) plat::FillRect(dc_, {sign.left, y, sign.right, y + 1}, FlexColor::black);
    if (mark == FoldMark::Plus) plat::FillRect(dc_, {x, sign.top, x + 1, sign.bottom}, FlexColor::black);
}

void FlexCanvas::Text(plat::TextView text, const plat::RECT& area, plat::UINT format,
                      plat::COLORREF color) const {
    if (text.empty() || area.IsEmpty()) return;
    plat::RECT pixels = Pixels(area);
    plat::SetTextColor(dc_, color);
    plat::DrawText(dc_, text, pixels, format);
}

plat::SIZE FlexCanvas::Measure(plat::TextView line) const {
    plat::RECT pixels;
    plat::DrawText(dc_, line, pixels, plat::DT_CALCRECT | plat::DT_SINGLELINE | plat::DT_NOPREFIX);
    return {scaler_.UnscaleByFirstFactor(pixels.Width()), scaler_.UnscaleBySecondFactor(pixels.Height())};
}
