// The thread of a context's machine: runs start code and queued events, obeys stop, pause and step.
#pragma once

#include "engine/vm/ozr_error_reporter.h"
#include "engine/vm/ozr_machine.h"

#include "platform/base/stop_signal.h"

#include <thread>

// One top-level run, from its request to its end.
class OzrRun {
public:
    enum class State { Waiting, Running, Done, DidNotCompile, Failed, Stopped };

    State GetState() const;
    bool IsOver() const { return GetState() > State::Running; }
    std::optional<OzrError> Error() const;              // of a run that did not compile or failed
    bool WaitFor(std::chrono::milliseconds time) const; // true: it is over
    void Cancel(); // ends it at the next statement, also inside a blocking call

private:
    friend class OzrVm;
    struct Shared;
    std::shared_ptr<Shared> shared_;
};

class OzrVm : private IMachineDriver {
public:
    explicit OzrVm(OzrContext& context);
    ~OzrVm(); // stops the thread

    void Start();
    void Stop(); // waits for the thread's end; idempotent
    bool IsRunning() const;
    void Wake();

    // Compiled and run on the machine's thread, in order, each when no frame is left of the one before.
    std::shared_ptr<OzrRun> RunSource(std::string source, SourcePosition position);
    std::shared_ptr<OzrRun> RunCode(OzrData code, SourcePosition position);

    enum class Command { Continue = 1, Step = 3, StepOut = 5, StepOver = 7, Break = 32 };
    void Send(Command command);

    // Runs on the machine's thread at the next statement end, while it is paused or waits for a dialog, or
    // when it is idle. False: the machine has ended.
    bool RunAtStatementEnd(std::function<void()> job);

    // No queued event, no run, no frame.
    bool IsIdle() const;
    bool WaitIdle(std::chrono::milliseconds time) const;

    OzrMachine& Machine();
    const plat::StopSignal& Stopping() const; // every blocking call of a script also waits for it

private:
    bool OnAttention(OzrCallFrame& frame) override;
    NodeRef<OzrEventObject> WaitForAnswer(const ShellMessage& message) override;

    struct State;
    std::unique_ptr<State> state_;
};
