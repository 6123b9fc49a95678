// What requests need of the context whose scripts make them.
#pragma once

#include "engine/net/sockets/network_wait.h"
#include "engine/net/url/ozr_url.h"

class ContextRequestHost {
public:
    explicit ContextRequestHost(OzrContext& context) : context_(context) {}
    virtual ~ContextRequestHost() = default;

    // Turns the script's values into form fields. False, with an error raised, for values that cannot be
    // sent.
    virtual bool ToFormFields(int count, const OzrData* values, std::vector<OzrUrlParam>& fields);
    virtual void OnTransfer(bool begins); // for a sign on the screen
    virtual const plat::StopSignal* GetStopSignal();

private:
    bool IsForScript() const {
        return context_.IsOnVmThread() && context_.Vm();
    } // else for a compiler elsewhere

    OzrContext& context_;
    std::optional<NetworkWait> wait_; // of the script that waits for its answer
};
