// What requests need of the context whose scripts make them.
#pragma once

#include "engine/net/loader/ozr_plain_resolver.h"
#include "engine/net/sockets/network_wait.h"

class ContextRequestHost : public IOzrRequestHost {
public:
    explicit ContextRequestHost(OzrContext& context) : context_(context) {}

    bool ToFormFields(int count, const OzrData* values, std::vector<OzrUrlParam>& fields) override;
    void OnTransfer(bool begins) override;
    const plat::StopSignal* GetStopSignal() override;

private:
    bool IsForScript() const {
        return context_.IsOnVmThread() && context_.Vm();
    } // else for a compiler elsewhere

    OzrContext& context_;
    std::optional<NetworkWait> wait_; // of the script that waits for its answer
};
