#include "engine/controls/labels/ozr_image_label.h"

#include "engine/controls/control_windows.h"
#include "engine/controls/labels/label_members.h"
#include "engine/core/classes/ozr_class_manager.h"
#include "engine/display/drawing/image_draw.h"

namespace {

constexpr auto boxStyles = NumberedNames({"$BOX", "$ROUND"});

constexpr OzrConstantEntry Pattern(const char* quoted, const char* text) {
    return {.name = quoted, .type = OzrDataType::String, .text = text};
}
constexpr OzrConstantEntry patterns[] = {Pattern("", ""), Pattern(R"("MI999,999,990")", "MI999,999,990"),
                                         Pattern(R"("999,990.00")", "999,990.00"),
                                         Pattern(R"("YYYY/MM/DD")", "YYYY/MM/DD")};
constexpr OzrPropertyEntry patternProperty = [] {
    OzrPropertyEntry row = Declared(formatProperty);
    row.constants = patterns;
    return row;
}();

constexpr auto properties =
    JoinRows(labelBoxProperties, pictureProperties, declaredAlignProperties, declaredFontProperties,
             std::array{patternProperty, IntegerProperty("Spacing", ControlId::Spacing, &sizeRange),
                        IntegerProperty("BoxStyle", ControlId::BoxStyle, &flagRange, boxStyles)});

} // namespace

const OzrClassEntry imageLabelClass{
    .name = "ImageLabel",
    .kind = ClassKind::Control,
    .flags = controlFlags,
    .baseClass = "Label",
    .factory = MakeObject<OzrImageLabel>,
    .properties = properties,
    .methods = pictureMethods,
    .events = labelEvents,
};

bool OzrImageLabel::CallMethod(int id, std::span<OzrData> arguments, OzrData& result) {
    switch (id) {
    case ControlMethod::SetImage: return picture_.Set(arguments[0], "ImageLabel: SetImage");
    case ControlMethod::ResetImage: return picture_.Reset();
    default: return OzrLabel::CallMethod(id, arguments, result);
    }
}

void OzrImageLabel::ReleaseReferences() {
    picture_.Release();
    OzrLabel::ReleaseReferences();
}

bool OzrImageLabel::Update() {
    if (picture_.Update()) Repaint();
    if (std::exchange(pictureLook_, PictureLook::Of(*this)) != pictureLook_) Repaint();
    if (std::exchange(isRound_, IntegerOf(ControlId::BoxStyle) != 0) != isRound_) Repaint();
    return OzrLabel::Update();
}

int OzrImageLabel::RoundingRadius() const {
    constexpr int usualRadius = 10;
    return ShownLook().cornerRadius || !isRound_ ? ShownLook().cornerRadius
                                                 : ScaleEvenly(usualRadius, Scaler());
}

void OzrImageLabel::PaintWindowless(plat::HDC dc, const plat::RECT& area) {
    const Look& look = ShownLook();
    const int diameter = CornerDiameter(area, RoundingRadius());
    ImageDrawDisplay drawer(dc, Context().Classes().GetEdition());
    PaintBackground(dc, area, diameter);
    {
        const RoundClipScope clip(dc, area, diameter);
        plat::SelectObject(dc, look.font);
        drawer.SetBorderKind(look.borderKind);
        drawer.minimumInset = ScaleEvenly(pictureLook_.spacing, Scaler());
        const auto cells =
            ImageDrawBase::ResolveAlignment(look.horizontalAlign, look.verticalAlign,
                                            pictureLook_.horzPlacement, pictureLook_.vertPlacement, false);
        const plat::SIZE size = pictureLook_.DrawnSize(picture_.Size(), Scaler());
        const auto [picture, caption] = drawer.DrawContent(area, size, cells, look.text);
        picture_.Draw(dc, picture, size);
        if (!look.isActive) drawer.DrawInactiveOverlay(area);
        PaintText(dc, caption, WrappingFormat(*this, dc, look.text, caption.Width(), cells.Column()));
    }
    drawer.DrawBorder(area, diameter ? BorderShape::Round : BorderShape::Box, look.borderKind,
                      RoundingRadius());
}
