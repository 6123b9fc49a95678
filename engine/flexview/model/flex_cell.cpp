#include "engine/flexview/model/flex_cell.h"

#include "engine/flexview/model/flex_members.h"

namespace {

OzrData AsText(const OzrData& value) {
    return value.Type() == OzrDataType::String ? value : OzrData::OfText(value.GetText());
}

void StoreInItsType(OzrData& stored, const OzrData& given, const OzrLocale& locale) {
    if (stored.IsUndefined() || stored.Type() == given.Type()) {
        stored = given;
        return;
    }
    switch (stored.Type()) {
    case OzrDataType::Integer:
    case OzrDataType::Number: return stored.SetNumber(given.ToDouble());
    case OzrDataType::Date: return stored.SetDateSerial(given.ToDateValue(&locale));
    case OzrDataType::Fixed: return stored.SetFixed(given.ToFixed());
    default: stored = AsText(given);
    }
}

} // namespace

bool FlexCellProp::Keeps(FlexKind kind, int id) {
    using enum FlexKind;
    switch (id) {
    case FlexId::Value:
    case FlexId::Data:
    case FlexId::FgColor:
    case FlexId::BgColor: return true;
    case FlexId::Icon: return kind == Label || kind == IndentLabel || kind >= Header;
    case FlexId::Key:
    case FlexId::ParentKey:
    case FlexId::Folding: return kind == IndentLabel;
    case FlexId::Active: return kind == Button || kind == CheckButton || kind == ListBox;
    case FlexId::Selected: return kind == CheckButton;
    case FlexId::Editable: return kind == TextBox;
    default: return false;
    }
}

void FlexCellProp::SetKeys(std::string_view own, std::string_view parent) {
    const bool hasAny = !own.empty() || !parent.empty();
    keys_ = hasAny ? std::make_shared<Keys>(Keys{std::string(own), std::string(parent)}) : nullptr;
}

void FlexCellProp::SetValue(int id, const OzrData& given, const OzrLocale& locale) {
    switch (id) {
    case FlexId::Value: return StoreInItsType(value, given, locale);
    case FlexId::Data: data = AsText(given); return;
    case FlexId::FgColor: fgColor = given.ToInteger(); return;
    case FlexId::BgColor: bgColor = given.ToInteger(); return;
    case FlexId::Icon: icon = given.ToInteger(); return;
    case FlexId::Key: return SetKeys(given.GetText(), ParentKey());
    case FlexId::ParentKey: return SetKeys(Key(), given.GetText());
    case FlexId::Folding: isFolding = given.ToInteger() != 0; return;
    case FlexId::Active: isActive = given.ToInteger() != 0; return;
    case FlexId::Selected: isSelected = given.ToInteger() != 0; return;
    case FlexId::Editable: isEditable = given.ToInteger() != 0; return;
    }
}

OzrData FlexCellProp::GetValue(int id) const {
    switch (id) {
    case FlexId::Value: return value;
    case FlexId::Data: return data;
    case FlexId::FgColor: return OzrData::OfInteger(fgColor);
    case FlexId::BgColor: return OzrData::OfInteger(bgColor);
    case FlexId::Icon: return OzrData::OfInteger(icon);
    case FlexId::Key: return OzrData::OfText(Key());
    case FlexId::ParentKey: return OzrData::OfText(ParentKey());
    case FlexId::Folding: return OzrData::OfInteger(isFolding);
    case FlexId::Active: return OzrData::OfInteger(isActive);
    case FlexId::Selected: return OzrData::OfInteger(isSelected);
    case FlexId::Editable: return OzrData::OfInteger(isEditable);
    default: return {};
    }
}
