// A context's host without a user interface: shows errors on the console and refuses whatever a script asks
// its user.
#pragma once

#include "engine/vm/ozr_context.h"

#include <deque>

class ConsoleShell : public OzrShell {
public:
    bool PostShellMessage(std::unique_ptr<ShellMessage> message) override;
    void WaitForRun(OzrRun& run) override;

    // Lets views and events follow each other until nothing is left to do.
    void SettleDown();

    OzrContext* context = nullptr;
    std::function<void(const ShellError&)> onError;

private:
    void Handle(std::unique_ptr<ShellMessage> message);

    std::mutex mutex_;
    std::condition_variable changed_;
    std::deque<std::unique_ptr<ShellMessage>> messages_; // a null one only wakes the receiver
    bool hasSynced_ = false;
};
