// A context's host without a user interface: shows errors on the console and refuses whatever a script asks
// its user.
#pragma once

#include "engine/net/http/http_session_registry.h"
#include "engine/vm/context/ozr_context.h"
#include "tools/console/passing_folder.h"

#include <deque>

class ConsoleShell : public OzrShell {
public:
    void Attach(OzrContext& served); // before its first run
    bool PostShellMessage(std::unique_ptr<ShellMessage> message) override;
    void WaitForRun(OzrRun& run) override;
    HttpSessionRegistry* GetSessionRegistry() override { return &sessions_; }

    // The texts that the error has left, the innermost first.
    std::vector<FailedEvaluation> EvaluationsAround(const SourcePosition& error);
    void OnEvaluationFailed(FailedEvaluation evaluation) override;

    void MakeWorkFolder() override; // a private one

    // Lets views, events and background requests follow each other until nothing is left to do. False: time
    // is over, and something goes on.
    using Clock = std::chrono::steady_clock;
    bool SettleDown(std::optional<Clock::time_point> end);

    std::atomic<bool> hasEnded{false}; // the machine, on its own account
    OzrContext* context = nullptr;
    std::function<void(const ShellError&)> onError;

private:
    // A null message makes it look again. False: time is over.
    bool ServeUntil(const std::function<bool()>& isOver, std::optional<Clock::time_point> end = {});
    bool ServeRun(OzrRun& run, std::optional<Clock::time_point> end = {});
    void Handle(std::unique_ptr<ShellMessage> message);

    HttpSessionRegistry sessions_{OzrHttpSettings("ozrshell")};
    std::optional<PassingFolder> workFolder_;

    std::mutex mutex_; // guards the next three
    std::condition_variable changed_;
    std::deque<std::unique_ptr<ShellMessage>> messages_; // a null one only wakes the receiver
    std::vector<FailedEvaluation> evaluations_;          // of the last error that left any
    bool hasSynced_ = false;
};
