// A context with a host that answers questions on a thread of its own, and a class "Host" through which
// scripts reach into the test.
#pragma once

#include "engine/vm/context/ozr_context.h"

#include <condition_variable>
#include <deque>
#include <thread>

class TestHost : public OzrShell {
public:
    explicit TestHost(Edition edition = Edition::Run);
    ~TestHost() override;

    bool PostShellMessage(std::unique_ptr<ShellMessage> message) override;

    // Runs the script to its end, with its events, and gives what it printed.
    std::string Run(std::string source);
    std::shared_ptr<OzrRun> Start(std::string source, std::chrono::milliseconds timeLimit = {});
    std::string Printed();
    bool WaitForPrint(std::string_view text); // false after ten seconds

    std::atomic<int> answer{1};      // to every question
    std::atomic<bool> answers{true}; // else they stay open
    std::atomic<int> syncs{0};
    // These two wait until every message so far has been handled.
    std::vector<ShellError> Errors();
    std::vector<std::pair<int, int>> Statuses(); // status and phase
    bool WaitForQuestion();                      // false after ten seconds
    void AnswerOpenQuestions();

private:
    void ServeMessages();
    std::unique_lock<std::mutex> Settled();
    void Handle(std::unique_ptr<ShellMessage> message);

    std::mutex mutex_;
    std::condition_variable changed_;
    std::deque<std::unique_ptr<ShellMessage>> messages_;
    std::vector<std::unique_ptr<ShellMessage>> open_;
    std::vector<ShellError> errors_;
    std::vector<std::pair<int, int>> statuses_;
    std::string printed_;
    bool isOver_ = false;
    bool isServing_ = false;

    OzrClassManager classes_;

public:
    std::unique_ptr<OzrContext> context;

private:
    std::thread interface_;
};
