// The program that holds external objects: started at the first command, told to quit at the end, and never
// started twice.
#pragma once

#include "device/external/invoker_protocol.h"
#include "engine/core/value/ozr_errors.h"
#include "platform/base/system/process.h"
#include "platform/base/system/stop_signal.h"

#include <atomic>
#include <thread>
#include <variant>

class InvokerLink {
public:
    enum Failure : int {
        Stopped = 0,
        CannotStart = OzrErrors::InvokerNotStarted,
        Gone = OzrErrors::InvokerGone,
        NeverStarted = OzrErrors::InvokerHasEnded
    };
    using Outcome = std::variant<InvokerAnswer, Failure, std::error_code>;

    explicit InvokerLink(std::string program) : program_(std::move(program)) {}
    ~InvokerLink();

    // One command at a time. Whatever leaves the two sides out of step ends the link: a garbled answer, and a
    // stop before the answer has come.
    Outcome Exchange(const InvokerCommand& command, const plat::StopSignal& stop);

    // From any thread, without waiting: the object is deleted between two commands.
    void Release(int32_t object);

    void End();
    bool HasEnded() const { return gone_.IsSet(); }

private:
    std::optional<Failure> Connect();
    Outcome Converse(const InvokerCommand& command, const plat::StopSignal* stop);
    void SendReleases(const plat::StopSignal* stop);
    void Watch();
    void Quit();

    const std::string program_;
    plat::StopSignal gone_, wake_;
    std::atomic<bool> isClosing_ = false;

    std::timed_mutex turn_; // guards the conversation
    std::shared_ptr<plat::MsgQueue> answers_, commands_;
    std::shared_ptr<plat::Process> process_;
    std::thread watcher_;

    std::mutex mutex_; // guards the rest
    std::vector<int32_t> released_;
};
