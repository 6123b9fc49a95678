// While one lives, a script waits for the network: the host may show it, and others may have the context's
// lock.
#pragma once

#include "engine/vm/context/ozr_context.h"

class NetworkWait {
public:
    explicit NetworkWait(OzrContext& context) : context_(context) { // on the machine's thread
        context_.PostStatus(ShellStatus::Request, ShellStatus::Begin, 1);
        lending_.emplace(*context_.Vm());
    }
    ~NetworkWait() {
        lending_.reset();
        context_.PostStatus(ShellStatus::Request, ShellStatus::End, 0);
    }
    NetworkWait(const NetworkWait&) = delete;
    NetworkWait& operator=(const NetworkWait&) = delete;

private:
    OzrContext& context_;
    std::optional<OzrVm::Lending> lending_;
};
