#include "engine/controls/labels/ozr_group_box.h"

#include "engine/controls/control_members.h"
#include "engine/controls/control_windows.h"
#include "engine/controls/labels/control_painting.h"
#include "engine/display/drawing/image_draw.h"
#include "platform/base/text/codepage.h"
#include "platform/ui/services/system.h"

namespace {

using namespace TitleSide;

constexpr auto etchedFirst = JoinRows(std::array{borderStyles[BorderKind::Etched]}, borderStyles);
constexpr auto boxStyles = NumberedNames({"$BOX", "$ROUND", "$HORZLINE", "$VERTLINE"});
constexpr OzrConstantEntry titlePositions[] = {Named("$TOP", Top), Named("$BOTTOM", Bottom),
                                               Named("$LEFTSIDE", Left), Named("$RIGHTSIDE", Right)};

constexpr auto properties = JoinRows(
    std::array{
        ValueProperty(),
        titleProperty,
        IntegerProperty("BorderStyle", DisplayId::BorderStyle, nullptr, etchedFirst),
        IntegerProperty("BoxStyle", ControlId::BoxStyle, nullptr, boxStyles),
        IntegerProperty("TitlePosition", ControlId::TitlePosition, nullptr, titlePositions),
        IntegerProperty("TitleAlign", ControlId::TitleAlign, nullptr, std::span(horizontalSides).subspan(1)),
        ColorProperty("FgColor", DisplayId::FgColor),
        toolTipProperty,
    },
    fontProperties, displayProperties);

} // namespace

const OzrClassEntry groupBoxClass{
    .name = "GroupBox",
    .kind = ClassKind::Control,
    .flags = controlFlags,
    .baseClass = "DisplayObject",
    .factory = MakeObject<OzrGroupBox>,
    .properties = properties,
    .events = displayEvents,
};

OzrGroupBox::Reading OzrGroupBox::Look::TitleReading() const {
    if (shape == BorderShape::HorizontalLine) return Reading::Across;
    if (side == Right) return Reading::Downwards;
    return side == Left || shape >= BorderShape::VerticalLine ? Reading::Upwards : Reading::Across;
}

bool IsTitleBesideLine(int borderKind) {
    return borderKind == BorderKind::Sunken || borderKind == BorderKind::Raised ||
           borderKind == BorderKind::SoftBump || borderKind == BorderKind::FlatSunken ||
           borderKind == BorderKind::FlatRaised;
}

plat::RECT OzrGroupBox::Look::FrameArea(plat::RECT area, plat::SIZE text) const {
    if (shape > BorderShape::Round) return area;
    const int inset = IsTitleBesideLine(borderKind) ? text.cy : text.cy / 2;
    if (side == Top) area.top += inset;
    if (side == Left) area.left += inset;
    if (side == Bottom) area.bottom -= inset;
    if (side == Right) area.right -= inset;
    return area;
}

// Left and right are as the title reads.
plat::RECT OzrGroupBox::Look::TitleArea(const plat::RECT& area, plat::SIZE text,
                                        const DeviceScaler& scaler) const {
    const Reading reading = TitleReading();
    const bool isAcross = reading == Reading::Across;
    const int length = isAcross ? area.Width() : area.Height(),
              depth = isAcross ? area.Height() : area.Width();
    const int corner = ScaleEvenly(shape == BorderShape::Round ? 16 : 8, scaler);

    int along = align == Align::Near     ? corner
                : align == Align::Center ? (length - text.cx) / 2
                : align == Align::Far    ? length - corner - text.cx
                                         : 0;
    if (reading == Reading::Upwards) along = length - along - text.cx;

    int across = side == Bottom || side == Right ? depth - text.cy : 0;
    if (shape > BorderShape::Round) {
        const int beside = isAcross && side == Bottom ? 4 : reading == Reading::Downwards ? 2 : -text.cy;
        across = IsTitleBesideLine(borderKind) ? depth / 2 + beside : (depth - text.cy) / 2;
    }
    return (isAcross ? plat::RECT{along, across, along + text.cx, across + text.cy}
                     : plat::RECT{across, along, across + text.cy, along + text.cx})
        .MovedBy(area.left, area.top);
}

OzrGroupBox::Look OzrGroupBox::ReadLook() {
    return {.title = plat::FromNarrow(ValueOf(DisplayId::Title).GetText()),
            .borderKind = IntegerOf(DisplayId::BorderStyle),
            .shape = IntegerOf(ControlId::BoxStyle),
            .side = IntegerOf(ControlId::TitlePosition),
            .align = IntegerOf(ControlId::TitleAlign),
            .fgColor = IntegerOf(DisplayId::FgColor),
            .isActive = IsActive()};
}

bool OzrGroupBox::Update() {
    if (std::exchange(look_, ReadLook()) != look_) Repaint();
    for (const int id : {DisplayId::FontKind, DisplayId::FontFace, DisplayId::FontSize})
        if (TakeChanged(id)) Repaint();
    return OzrDisplayObjectMethod::Update();
}

void OzrGroupBox::PaintWindowless(plat::HDC dc, const plat::RECT& area) {
    constexpr int gap = 2, usualRadius = 10;
    const plat::ClipScope clip(dc, area);
    plat::SelectObject(dc, GetOwnFont());
    plat::SIZE text = look_.title.empty() ? plat::SIZE() : plat::GetTextExtent(dc, look_.title);
    if (text.cx) text.cx++;
    const plat::RECT title = look_.TitleArea(area, text, Scaler());
    {
        const plat::DcScope aroundTitle(dc);
        const int dx = look_.TitleReading() == Reading::Across ? gap : 0, dy = gap - dx;
        if (text.cx)
            plat::ExcludeClipRect(dc, title.left - dx, title.top - dy, title.right + dx, title.bottom + dy);
        const int radius = ScaleEvenly(usualRadius, Scaler());
        ImageDrawDisplay(dc).DrawBorder(look_.FrameArea(area, text), look_.shape, look_.borderKind,
                                        radius == usualRadius ? 0 : radius);
    }
    PaintTitle(dc, title);
}

// A turned text hangs from the corner at which it begins.
void OzrGroupBox::PaintTitle(plat::HDC dc, const plat::RECT& area) {
    constexpr int quarterTurn = 16; // among the bits of a font's style
    const Reading reading = look_.TitleReading();
    if (reading == Reading::Across)
        return DrawCaption(*this, dc, look_.title, area,
                           plat::DT_SINGLELINE | plat::DT_EXPANDTABS | plat::DT_NOPREFIX,
                           {look_.fgColor, look_.isActive});
    const bool isUpwards = reading == Reading::Upwards;
    const int style = IntegerOf(DisplayId::FontFace) | (isUpwards ? 1 : 3) * quarterTurn;
    plat::SelectObject(dc,
                       GetCachedFont(IntegerOf(DisplayId::FontKind), style, IntegerOf(DisplayId::FontSize)));
    plat::SetBkMode(dc, plat::TRANSPARENT);
    const auto draw = [&](int shift, plat::COLORREF color) {
        plat::SetTextColor(dc, color);
        plat::TextOut(dc, (isUpwards ? area.left : area.right) + shift,
                      (isUpwards ? area.bottom : area.top) + shift, look_.title);
    };
    if (!look_.isActive && !IsRunEdition()) draw(1, plat::GetSysColor(plat::COLOR_BTNHIGHLIGHT));
    draw(0, look_.isActive ? ColorOr(look_.fgColor, plat::COLOR_WINDOWTEXT)
                           : plat::GetSysColor(plat::COLOR_GRAYTEXT));
}
