// The class ByteArray: bytes, also zero ones, made of numbers and texts.
#pragma once

#include "engine/core/object/ozr_object.h"

extern const OzrClassEntry byteArrayClass;

class OzrByteArrayObject : public OzrObject {
public:
    using OzrObject::OzrObject;
    OzrNode* Clone() const override { return new OzrByteArrayObject(*this); }
    bool Initialize(std::span<OzrData> arguments) override;
    bool ReadProperty(int id, OzrData& value) override;
    bool OnBindingDependency(OzrTrigger& binding, int property) override;
    bool CallMethod(int id, std::span<OzrData> arguments, OzrData& result) override;

private:
    std::string_view Bytes();
};
