// The class Date: a date with its time of day, in local time.
#pragma once

#include "engine/core/object/ozr_object.h"

extern const OzrClassEntry dateClass;

class OzrDateObject : public OzrObject {
public:
    using OzrObject::OzrObject;
    OzrNode* Clone() const override { return new OzrDateObject(*this); }
    bool Initialize(std::span<OzrData> arguments) override;
    bool CallMethod(int id, std::span<OzrData> arguments, OzrData& result) override;

private:
    double Local();
    bool Store(double serial);
    bool Return(OzrData& result);
    bool Format(double serial, std::string_view picture, OzrData& result);
    bool ToIntegers(std::span<OzrData> arguments);
    bool Set(const auto& setter, bool isUniversal, std::span<const OzrData> arguments);
    bool ParseText(OzrData& text, OzrData& result);
    bool StampOfParts(std::span<OzrData> arguments, OzrData& result);
};
