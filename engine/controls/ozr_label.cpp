#include "engine/controls/ozr_label.h"

#include "engine/classes/member_rows.h"
#include "engine/display/object/ozr_root_base.h"
#include "engine/vm/context/ozr_context.h"
#include "platform/base/codepage.h"
#include "platform/ui/services/system.h"

namespace {

constexpr std::array ownProperties = {
    OzrPropertyEntry{.name = "Value", .id = PropertyId::Value},
    OzrPropertyEntry{
        .name = "Format", .id = DisplayId::Format, .type = OzrDataType::String, .attribute = 0x200},
    FlagProperty("Transparent", DisplayId::Transparent, falseTrue),
    ColorProperty("FgColor", DisplayId::FgColor),
    ColorProperty("BgColor", DisplayId::BgColor),
    IntegerProperty("HorizontalAlign", DisplayId::HorizontalAlign, nullptr, horizontalSides),
    IntegerProperty("VerticalAlign", DisplayId::VerticalAlign, nullptr, verticalSides),
    tapAndHoldProperty,
    FlagProperty("NoPrefix", DisplayId::NoPrefix, falseTrue),
};
constexpr auto properties = JoinRows(ownProperties, fontProperties, displayProperties);
constexpr auto events = JoinRows(displayEvents, clickEvents, buttonUpEvents);

} // namespace

const OzrClassEntry labelClass{
    .name = "Label",
    .kind = ClassKind::Display,
    .flags = {.attachable = true, .innerDisplay = true, .inForms = true},
    .baseClass = "DisplayObject",
    .factory = MakeObject<OzrLabel>,
    .properties = properties,
    .events = events,
};

bool OzrLabel::TakeLook() {
    struct Field {
        int id;
        int OzrLabel::*member;
    };
    static constexpr Field fields[] = {
        {DisplayId::BgColor, &OzrLabel::bgColorNumber_},
        {DisplayId::FgColor, &OzrLabel::fgColorNumber_},
        {DisplayId::FontKind, &OzrLabel::fontKind_},
        {DisplayId::FontFace, &OzrLabel::fontFace_},
        {DisplayId::FontSize, &OzrLabel::fontSize_},
        {DisplayId::HorizontalAlign, &OzrLabel::horizontalAlign_},
        {DisplayId::VerticalAlign, &OzrLabel::verticalAlign_},
    };
    bool isChanged = TakeChanged(PropertyId::Value) != nullptr;
    isChanged |= TakeChanged(DisplayId::NoPrefix) != nullptr;
    for (const auto& [id, member] : fields)
        if (const OzrData* value = TakeChanged(id)) {
            this->*member = value->ToInteger();
            isChanged = true;
        }
    if (const OzrData* transparent = TakeChanged(DisplayId::Transparent)) {
        isTransparent_ = transparent->ToBoolean();
        isChanged = true;
    }
    if (const OzrData* format = TakeChanged(DisplayId::Format)) {
        format_ = format->GetText();
        isChanged = true;
    }
    return isChanged;
}

bool OzrLabel::ShowsNumber(const OzrData& value) const {
    return value.Type() == OzrDataType::Integer || value.Type() == OzrDataType::Number ||
           value.Type() == OzrDataType::Fixed;
}

// The kind of the first value decides about the side, until a script does.
void OzrLabel::TakeText() {
    const OzrData value = ValueOf(PropertyId::Value);
    text_ = plat::FromNarrow(format_.empty() ? value.GetText() : value.Format(&Context().Locale(), format_));
    if (horizontalAlign_ == Align::Standard) horizontalAlign_ = ShowsNumber(value) ? Align::Far : Align::Near;
}

bool OzrLabel::Update() {
    if (TakeLook()) Repaint();
    TakeText();
    return OzrDisplayObjectMethod::Update();
}

plat::UINT OzrLabel::TextFormat() {
    plat::UINT format = plat::DT_WORDBREAK | plat::DT_EXPANDTABS;
    if (horizontalAlign_ == Align::Center) format |= plat::DT_CENTER;
    if (horizontalAlign_ == Align::Far) format |= plat::DT_RIGHT;
    if (verticalAlign_ >= Align::Near && verticalAlign_ <= Align::Far) format |= plat::DT_SINGLELINE;
    if (verticalAlign_ == Align::Center) format |= plat::DT_VCENTER;
    if (verticalAlign_ == Align::Far) format |= plat::DT_BOTTOM;
    if (ValueOf(DisplayId::NoPrefix).ToBoolean()) format |= plat::DT_NOPREFIX;
    return format;
}

void OzrLabel::PaintWindowless(plat::HDC dc, const plat::RECT& place) {
    plat::RECT area = place;
    if (!isTransparent_)
        plat::FillRect(dc, area,
                       bgColorNumber_ > 0 ? Root().Palette().Brush(bgColorNumber_ - 1)
                                          : plat::GetSysColorBrush(plat::COLOR_BTNFACE));
    plat::SelectObject(dc, GetCachedFont(fontKind_, fontFace_, fontSize_));
    plat::SetBkMode(dc, plat::TRANSPARENT);
    const plat::UINT format = TextFormat();
    if (!IsActive() && !IsRunEdition()) return plat::DrawDisabledText(dc, text_, area, format);
    const int standard = IsActive() ? plat::COLOR_WINDOWTEXT : plat::COLOR_GRAYTEXT;
    const bool hasOwnColor = IsActive() && fgColorNumber_ > 0;
    plat::SetTextColor(dc, hasOwnColor ? GetPaletteColor(fgColorNumber_) : plat::GetSysColor(standard));
    plat::DrawText(dc, text_, area, format);
}
