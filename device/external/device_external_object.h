// The class ExternalObject on a device: every call is a command to the program "invoker".
#pragma once

#include "device/external/invoker_protocol.h"
#include "engine/classes/runtime/ozr_external_object.h"

class InvokerLink;

class DeviceExternalObject : public OzrExternalObject {
public:
    using OzrExternalObject::OzrExternalObject;
    ~DeviceExternalObject() override;

    bool Initialize(std::span<OzrData> arguments) override;
    bool CallMethod(int id, std::span<OzrData> arguments, OzrData& result) override;

    // The new object that stands for one of the program's.
    static NodeRef<OzrObject> Make(IOzrContext& context, const ExternalValue& object, std::string_view name);

private:
    void Bind(int32_t number, std::string_view type);
    bool AddName(InvokerCommand& command, OzrData name);
    bool AddValues(InvokerCommand& command, std::span<const OzrData> arguments);
    std::optional<InvokerAnswer> Send(const InvokerCommand& command);
    bool Succeeded(const InvokerAnswer& answer);
    void Throw(const InvokerAnswer& answer);
    bool TakeOutValues(const InvokerAnswer& answer, std::span<const OzrData> arguments);
    bool Fail(int code, MessageArguments arguments = {}) const;

    std::weak_ptr<InvokerLink> link_;
    int32_t number_ = 0; // which is this object's to delete, whatever a script writes into ObjectId
};
