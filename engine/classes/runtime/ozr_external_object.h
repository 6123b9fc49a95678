// The classes ExternalObject and ExtVal: objects of class libraries outside the engine, and values for them.
// Both check and keep what they are given; no library is reached.
#pragma once

#include "engine/core/object/ozr_object.h"

extern const OzrClassEntry externalObjectClass;
extern const OzrClassEntry extValClass;

class OzrExternalObject : public OzrObject {
public:
    using OzrObject::OzrObject;
    bool Initialize(std::span<OzrData> arguments) override;
    bool CallMethod(int id, std::span<OzrData> arguments, OzrData& result) override;

private:
    bool CheckArguments(std::span<const OzrData> arguments);
};

class OzrExtVal : public OzrObject {
public:
    using OzrObject::OzrObject;
    bool Initialize(std::span<OzrData> arguments) override;
    bool CallMethod(int id, std::span<OzrData> arguments, OzrData& result) override;

private:
    static bool IsType(int32_t word);
    bool Store(std::span<const OzrData> arguments);
};
