#include "engine/controls/labels/ozr_label.h"

#include "engine/controls/labels/label_members.h"
#include "engine/display/drawing/image_draw.h"
#include "platform/base/text/codepage.h"
#include "platform/ui/services/system.h"

namespace {

constexpr auto properties =
    JoinRows(labelBoxProperties, std::array{formatProperty}, alignProperties, fontProperties);

} // namespace

const OzrClassEntry labelClass{
    .name = "Label",
    .kind = ClassKind::Control,
    .flags = controlFlags,
    .baseClass = "DisplayObject",
    .factory = MakeObject<OzrLabel>,
    .properties = properties,
    .events = labelEvents,
};

std::string FormatLabelText(OzrDisplayObjectBase& label) {
    const OzrData value = label.ValueOf(PropertyId::Value), format = label.ValueOf(DisplayId::Format);
    const bool hasFormat = format.Type() == OzrDataType::String && !format.Text().empty();
    return hasFormat ? value.Format(&label.Context().Locale(), format.GetText()) : value.GetText();
}

// The kind of the first value decides about the side, until a script does.
OzrLabel::Look OzrLabel::ReadLook() {
    const OzrData value = ValueOf(PropertyId::Value);
    const OzrData* newSide = TakeChanged(DisplayId::HorizontalAlign);
    int side = newSide ? newSide->ToInteger() : look_.horizontalAlign;
    if (side == Align::Standard)
        side = value.IsNumber() || value.Type() == OzrDataType::Fixed ? Align::Far : Align::Near;
    return {
        .text = plat::FromNarrow(FormatLabelText(*this)),
        .font = GetOwnFont(),
        .fgColor = IntegerOf(DisplayId::FgColor),
        .bgColor = IntegerOf(DisplayId::BgColor),
        .horizontalAlign = side,
        .verticalAlign = IntegerOf(DisplayId::VerticalAlign),
        .cornerRadius = CornerRadiusOf(*this),
        .borderKind =
            IntegerOf(DisplayId::Border) ? IntegerOf(DisplayId::BorderStyle) : int(BorderKind::None),
        .isActive = IsActive(),
        .isTransparent = IntegerOf(DisplayId::Transparent) != 0,
        .hasNoPrefix = IntegerOf(DisplayId::NoPrefix) != 0,
    };
}

bool OzrLabel::Update() {
    if (std::exchange(look_, ReadLook()) != look_) Repaint();
    return OzrDisplayObjectMethod::Update();
}

plat::UINT OzrLabel::TextFormat() const {
    plat::UINT format = plat::DT_WORDBREAK | plat::DT_EXPANDTABS;
    if (look_.horizontalAlign == Align::Center) format |= plat::DT_CENTER;
    if (look_.horizontalAlign == Align::Far) format |= plat::DT_RIGHT;
    if (look_.verticalAlign >= Align::Near && look_.verticalAlign <= Align::Far)
        format |= plat::DT_SINGLELINE;
    if (look_.verticalAlign == Align::Center) format |= plat::DT_VCENTER;
    if (look_.verticalAlign == Align::Far) format |= plat::DT_BOTTOM;
    return format;
}

void OzrLabel::PaintBackground(plat::HDC dc, const plat::RECT& area, int diameter) const {
    if (!look_.isTransparent) FillRounded(dc, area, diameter, ColorOr(look_.bgColor, plat::COLOR_BTNFACE));
}

void OzrLabel::PaintText(plat::HDC dc, const plat::RECT& area, plat::UINT format) const {
    if (look_.hasNoPrefix) format |= plat::DT_NOPREFIX;
    DrawCaption(*this, dc, look_.text, area, format, {look_.fgColor, look_.isActive});
}

void OzrLabel::PaintWindowless(plat::HDC dc, const plat::RECT& area) {
    const bool hasBorder = look_.borderKind != BorderKind::None;
    const int diameter = CornerDiameter(area, look_.cornerRadius);
    PaintBackground(dc, area, diameter);
    {
        const plat::RECT inside = Inset(area, hasBorder ? 2 : 0);
        const RoundClipScope clip(dc, inside, diameter);
        plat::SelectObject(dc, look_.font);
        PaintText(dc, inside, TextFormat());
    }
    ImageDrawDisplay(dc).DrawBorder(area, diameter ? BorderShape::Round : BorderShape::Box, look_.borderKind,
                                    look_.cornerRadius);
}
