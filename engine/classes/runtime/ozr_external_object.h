// The classes ExternalObject and ExtVal: objects of class libraries outside the engine, and values for them.
#pragma once

#include "engine/core/object/ozr_object.h"

extern const OzrClassEntry externalObjectClass;
extern const OzrClassEntry extValClass;

namespace ExternalId {
enum Property : int {
    Type = 71,
    ObjectId = 72,
    Library = 73,
    IsArray = 1073,
    ArrayLength = 1074,
    IsNullRef = 1075
};
enum Method : int {
    GetMember = 31,
    SetMember = 32,
    Invoke = 33,
    InvokeStatic = 34,
    SetValue = 35,
    GetStatic = 36,
    SetStatic = 37,
};
}

// Checks what it is given. A host that can reach such libraries derives from it.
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
    bool SetProperty(int id, const OzrData& value, bool notify) override;

private:
    static bool IsType(int32_t word);
    bool Store(std::span<const OzrData> arguments);
};
