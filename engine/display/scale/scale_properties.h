// The three factors as properties of a form or of the root.
#pragma once

#include "engine/display/object/display_members.h"
#include "engine/display/scale/device_scaler.h"

inline constexpr OzrConstantEntry unscaled[] = {{.name = "1", .integer = 1}};

constexpr OzrPropertyEntry ScaleProperty(const char* name, int id) {
    return {.name = name, .id = static_cast<int16_t>(id), .type = OzrDataType::Number, .constants = unscaled};
}
// A form has them as other names of its own three.
constexpr OzrPropertyEntry OtherScaleProperty(const char* name, int id) {
    OzrPropertyEntry row = ScaleProperty(name, id);
    row.isOtherName = true;
    return row;
}
inline constexpr std::array scaleProperties = {
    OtherScaleProperty("_HorizontalScale", DisplayId::HorizontalScale),
    OtherScaleProperty("_VerticalScale", DisplayId::VerticalScale),
    OtherScaleProperty("_FontScale", DisplayId::FontScale),
};

constexpr bool IsScaleProperty(int id) {
    return id >= DisplayId::HorizontalScale && id <= DisplayId::FontScale;
}

int FactorOfProperty(const DeviceScaler& scaler, int id);
// The scaler with one factor replaced. None, with the error pending: the value is not above 0.
std::optional<DeviceScaler> WithScaleProperty(const DeviceScaler& scaler, OzrObject& object, int id,
                                              const OzrData& value);
