#include "device/external/invoker_link.h"

#include <unistd.h>

using namespace std::chrono_literals;

InvokerLink::~InvokerLink() {
    if (!process_) return;
    Quit();
    isClosing_ = true;
    wake_.Set();
    watcher_.join();
}

// It has five seconds for all that is left.
void InvokerLink::Quit() {
    const std::jthread deadline([this] {
        if (!process_->WaitForExit(5s)) End();
    });
    const std::lock_guard guard(turn_);
    SendReleases(nullptr);
    Converse({"#QUIT", InvokerCommand::Reply::Message}, nullptr);
}

void InvokerLink::End() {
    gone_.Set();
    if (process_) process_->Terminate();
}

std::optional<InvokerLink::Failure> InvokerLink::Connect() {
    if (process_) return {};
    if (HasEnded()) return Failure::NeverStarted;
    char name[32];
    std::snprintf(name, sizeof name, "yoxbrowser %08x", static_cast<unsigned>(getpid()));
    answers_ = plat::MsgQueue::Open(name + std::string(" Read"), true);
    commands_ = plat::MsgQueue::Open(name + std::string(" Write"), false);
    if (answers_ && commands_) process_ = plat::Process::Start(program_, {"/queueName:" + std::string(name)});
    if (!process_) return gone_.Set(), Failure::CannotStart;
    answers_->StopOn(&gone_);
    commands_->StopOn(&gone_);
    watcher_ = std::thread([this] { Watch(); });
    return {};
}

// Ends the waits for a program that has died, and deletes objects while no script does anything.
void InvokerLink::Watch() {
    while (!process_->WaitForExit(std::nullopt, &wake_) && !isClosing_) {
        wake_.Reset();
        if (const std::unique_lock turn(turn_, 20ms); turn)
            SendReleases(nullptr);
        else
            wake_.Set();
        if (isClosing_) break;
    }
    gone_.Set();
}

void InvokerLink::Release(int32_t object) {
    const std::lock_guard guard(mutex_);
    if (HasEnded()) return;
    released_.push_back(object);
    if (released_.size() == 1) wake_.Set();
}

// Nobody is left to hear of one that is refused.
void InvokerLink::SendReleases(const plat::StopSignal* stop) {
    std::vector<int32_t> objects;
    {
        const std::lock_guard guard(mutex_);
        objects.swap(released_);
    }
    for (const int32_t object : objects)
        Converse(InvokerCommand("#DELETE", InvokerCommand::Reply::Message).Int(object), stop);
}

InvokerLink::Outcome InvokerLink::Exchange(const InvokerCommand& command, const plat::StopSignal& stop) {
    std::unique_lock turn(turn_, std::defer_lock);
    while (!turn.try_lock_for(20ms))
        if (stop.IsSet()) return Failure::Stopped;
    if (const std::optional<Failure> failure = Connect()) return *failure;
    SendReleases(&stop);
    return Converse(command, &stop);
}

InvokerLink::Outcome InvokerLink::Converse(const InvokerCommand& command, const plat::StopSignal* stop) {
    if (HasEnded()) return Failure::Gone;
    try {
        for (const std::string& message : command.messages) commands_->Write(message, stop);
        InvokerAnswer answer = InvokerAnswer::Read(*answers_, command, stop);
        if (answer.outcome == InvokerAnswer::Outcome::Garbled) End();
        return answer;
    } catch (const std::system_error& error) {
        End();
        if (stop && stop->IsSet()) return Failure::Stopped;
        const int code = error.code().value();
        if (code == EPIPE || code == ECONNRESET || code == ECANCELED) return Failure::Gone;
        return error.code();
    }
}
