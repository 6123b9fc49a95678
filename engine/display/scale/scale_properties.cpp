#include "engine/display/scale/scale_properties.h"

#include "engine/core/object/ozr_object.h"
#include "engine/core/value/ozr_errors.h"

int FactorOfProperty(const DeviceScaler& scaler, int id) {
    return id == DisplayId::HorizontalScale ? scaler.HorizontalFactor()
           : id == DisplayId::VerticalScale ? scaler.VerticalFactor()
                                            : scaler.FontFactor();
}

std::optional<DeviceScaler> WithScaleProperty(const DeviceScaler& scaler, OzrObject& object, int id,
                                              const OzrData& value) {
    const std::optional<int> given = DeviceScaler::FactorOf(value.ToDouble());
    if (!given) {
        const OzrPropertyEntry* row = object.Class().FindPropertyByIndex(id);
        object.Context().Errors().SetError("OZR", OzrErrors::OutOfRange,
                                           {object.Name(), row ? row->name : ""});
        return {};
    }
    const auto factor = [&](int each) { return each == id ? *given : FactorOfProperty(scaler, each); };
    return DeviceScaler(factor(DisplayId::HorizontalScale), factor(DisplayId::VerticalScale),
                        factor(DisplayId::FontScale));
}
