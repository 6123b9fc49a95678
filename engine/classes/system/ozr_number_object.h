// The classes Number and Fixed: floating-point numbers with their notations, and decimals with their
// rounding.
#pragma once

#include "engine/core/object/ozr_object.h"

extern const OzrClassEntry numberClass;
extern const OzrClassEntry fixedClass;

class OzrNumberObject : public OzrObject {
public:
    using OzrObject::OzrObject;
    OzrNode* Clone() const override { return new OzrNumberObject(*this); }
    bool Initialize(std::span<OzrData> arguments) override;
    bool CallMethod(int id, std::span<OzrData> arguments, OzrData& result) override;
};

class OzrFixedObject : public OzrObject {
public:
    using OzrObject::OzrObject;
    OzrNode* Clone() const override { return new OzrFixedObject(*this); }
    bool Initialize(std::span<OzrData> arguments) override;
    bool CallMethod(int id, std::span<OzrData> arguments, OzrData& result) override;
};
