// Whether a context's scripts are at work, and since when. The window thread asks without waiting for them.
#pragma once

#include "platform/base/system/users_work.h"

#include <atomic>
#include <chrono>
#include <functional>

class OzrContext;
class ShellMessage;

class ScriptActivity {
public:
    using Clock = std::chrono::steady_clock;
    static constexpr std::chrono::milliseconds patience{120}; // what comes so soon is in time

    void Attach(OzrContext* context, std::function<bool()> isShellIdle);
    void Notice(const ShellMessage& message);    // on the thread that posts it
    plat::UsersWork::Cause CauseOfViews() const; // that follow now
    void OnInput();                              // that is about to be delivered
    void OnAnswered();                           // what the script has asked: its time begins anew

    bool IsInScript() const { return since_.load() != Clock::time_point(); }
    bool IsBusy() const;                               // in one handler for longer than a person would wait
    uint64_t CountScripts() const { return scripts_; } // that have begun so far
    bool IsSettled() const;                            // no event is left, and the views are up to date
    bool AwaitSettled() const; // the same, but gives the machine a millisecond to finish

private:
    OzrContext* context_ = nullptr;
    std::function<bool()> isShellIdle_;
    std::atomic<uint64_t> scripts_{0};
    std::atomic<bool> isUsersView_{false};   // what shows next
    std::atomic<Clock::time_point> since_{}; // of the running script; the epoch: none
};
