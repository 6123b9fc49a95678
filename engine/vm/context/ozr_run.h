// One top-level run of a script, from its request to its end: its code, and the events that this code caused.
#pragma once

#include "engine/vm/context/ozr_error_reporter.h"

#include <chrono>
#include <condition_variable>

class RunClock;

class OzrRun {
public:
    enum class State { Waiting, Running, Done, DidNotCompile, Failed, Stopped };

    enum SourceForm { Text, File }; // in the engine's code page, or bytes as they were read
    OzrRun(SourceForm form, std::string source, SourcePosition position,
           std::chrono::milliseconds timeLimit = {});
    OzrRun(OzrData code, SourcePosition position, std::chrono::milliseconds timeLimit = {});
    ~OzrRun();

    State GetState() const;
    bool IsOver() const { return GetState() > State::Running; }
    std::optional<OzrError> Error() const; // of a run that did not compile or failed
    OzrData Result() const;                // of a run that is done: the value of its last statement
    bool WaitFor(std::chrono::milliseconds time) const; // true: it is over; 0: no limit
    void Cancel(); // ends it at the next statement, also inside a blocking call
    void WhenOver(std::function<void()> callback); // on the machine's thread; at once when it is over already

private:
    friend class OzrVm;
    bool Begin(std::function<void()> cancel);
    void End(State state, std::optional<OzrError> error);
    void SetResult(OzrData result);

    const SourceForm form_ = Text;
    std::string source_;
    OzrData code_; // undefined: to be compiled from the source
    const SourcePosition position_;
    const std::chrono::milliseconds timeLimit_; // 0: none
    std::unique_ptr<RunClock> clock_;           // for the machine's thread

    mutable std::mutex mutex_; // guards the rest
    mutable std::condition_variable ended_;
    State state_ = State::Waiting;
    std::optional<OzrError> error_;
    OzrData result_;
    std::function<void()> cancel_;
    std::vector<std::function<void()>> callbacks_;
};
