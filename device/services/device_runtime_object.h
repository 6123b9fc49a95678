// The class Runtime on a device: it opens documents without a question, calls the user's libraries and keeps
// identifiers.
#pragma once

#include "engine/classes/runtime/runtime_object.h"
#include "platform/base/system/library.h"

class DeviceRuntimeObject : public OzrRuntimeObject {
public:
    using OzrRuntimeObject::OzrRuntimeObject;
    OzrNode* Clone() const override { return new DeviceRuntimeObject(*this); }

    bool Initialize(std::span<OzrData> arguments) override; // a text names a library
    bool CallMethod(int id, std::span<OzrData> arguments, OzrData& result) override;

private:
    bool ShellExecuteChecked(const char* verb, std::span<OzrData> arguments, OzrData& result);
    bool Link(OzrData& argument, OzrData& result);
    bool UseUuid(bool deletes, std::span<OzrData> arguments, OzrData& result);

    std::shared_ptr<plat::Library> library_;
};
