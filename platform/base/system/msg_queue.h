// A one-way queue of small messages between two processes of one user, known by its name.
#pragma once

#include "platform/base/files/descriptor.h"

#include <memory>
#include <string>
#include <string_view>

namespace plat {

class MsgQueue {
public:
    static constexpr size_t longestMessage = 4096;

    // Either side may open the queue first. Null when its name belongs to another user or both ends are
    // taken.
    static std::shared_ptr<MsgQueue> Open(const std::string& name, bool forReading);

    // Both wait until the partner is there and ready, and throw std::system_error when it has gone (EPIPE) or
    // the signal came (ECANCELED). What a partner wrote before it went is still read.
    void Write(std::string_view message, const StopSignal* signal = nullptr);
    std::string Read(const StopSignal* signal = nullptr);

    // One more signal that ends all waits; it must outlive the queue.
    void StopOn(const StopSignal* signal) { ownSignal_ = signal; }

private:
    explicit MsgQueue(bool forReading) : forReading_(forReading) {}
    void WaitForPartner(const StopSignal* signal);
    void WaitUntilReady(int descriptor, short events, const StopSignal* signal) const;

    bool forReading_;
    const StopSignal* ownSignal_ = nullptr;
    Descriptor listener_; // of the side that came first, until the partner comes
    Descriptor partner_;
};

} // namespace plat
