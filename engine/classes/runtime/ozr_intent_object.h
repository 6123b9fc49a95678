// The classes Intent and ExternalService: requests to other applications and services of a device. Here there
// are none: scripts may make them, and their methods say that they are not supported.
#pragma once

#include "engine/core/object/ozr_object.h"

extern const OzrClassEntry intentClass;
extern const OzrClassEntry externalServiceClass;

class OzrIntentObject : public OzrObject {
public:
    using OzrObject::OzrObject;
    bool Initialize(std::span<OzrData> arguments) override;
};
