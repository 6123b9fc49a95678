// The classes LocalDB and LocalDBStatement: databases on a device. Here there are none: scripts may make the
// objects, and their methods say that they are not supported.
#pragma once

#include "engine/core/object/ozr_object.h"

extern const OzrClassEntry localDbClass;
extern const OzrClassEntry localDbStatementClass;

class OzrLocalDBObject : public OzrObject {
public:
    using OzrObject::OzrObject;
    bool Initialize(std::span<OzrData> arguments) override;
};
