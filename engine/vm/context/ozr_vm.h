// The thread of a context's machine: runs start code and queued events, obeys stop, pause and step.
#pragma once

#include "engine/vm/context/ozr_run.h"
#include "engine/vm/events/ozr_event_queue.h"
#include "engine/vm/machine/ozr_machine.h"

#include "platform/base/system/stop_signal.h"

#include <deque>
#include <thread>

class OzrContext;

class OzrVm : private IMachineDriver {
public:
    explicit OzrVm(OzrContext& context);
    ~OzrVm(); // stops the thread

    void Start(); // again after an end, too; throws when there is no thread to be had
    void Stop();  // waits for the thread's end; idempotent, never with the context's lock held
    bool StopWithin(std::chrono::milliseconds patience); // false: it stops as soon as native code lets it
    bool IsRunning() const;
    void Wake(); // there is something new to look at

    // Compiled and run on the machine's thread, in order, each when no frame is left of the one before.
    // False: the machine has ended.
    bool Enqueue(std::shared_ptr<OzrRun> run);
    void Refuse(OzrRun& run); // that could not start

    enum class Command { Continue = 1, Step = 3, StepOut = 5, StepOver = 7, Break = 32 };
    void Send(Command command);
    void BreakpointsChanged();                 // a debugger has set or removed some
    bool HasShown(const OzrData& error) const; // to the debugger, while its frames stood

    // Runs on the machine's thread at the next statement end, while it is paused or waits for a dialog, or
    // when it is idle. False: the machine has ended.
    bool RunAtStatementEnd(std::function<void()> job);

    // No queued event, no run, no frame.
    bool IsIdle() const;
    bool WaitIdle(std::chrono::milliseconds time) const; // 0: no limit

    OzrMachine& Machine() { return machine_; }
    const plat::StopSignal& Stopping() const {
        return stopping_;
    } // every blocking call of a script watches it

    // What somebody may wait for compares these with its own time.
    std::chrono::steady_clock::time_point eventBegan, sleptUntil;

    // Runs code as a frame of its own, unless the machine is paused or ends.
    bool RunFrame(const RunRequest& request, OzrData& result);

    // While it lives, the context's lock is free for others: around everything that may block a script.
    class Lending {
    public:
        explicit Lending(OzrVm& vm);
        ~Lending();
        Lending(const Lending&) = delete;
        Lending& operator=(const Lending&) = delete;

    private:
        OzrVm& vm_;
        int levels_;
    };

    bool IsOwnThread() const; // whether the machine's thread calls
    bool IsEnding() const { return isEnding_.load(std::memory_order_relaxed); }
    void SetMaxCallDepth(int frames); // 0: the engine's own limit; while nothing runs

private:
    bool OnAttention(OzrCallFrame& frame) override;
    bool MayStopIn(const PreparedCode& code) override;
    void OnUncaught(const SourcePosition& position) override;
    NodeRef<OzrEventObject> WaitForAnswer(const ShellMessage& message) override;

    // ozr_vm.cpp: the thread and its runs
    void ThreadMain();
    void Finish();
    bool WorkSafely();
    bool Work();
    bool HandleEvents();
    bool HandleEntry(const OzrEventQueue::Entry& entry);
    bool Dismissed();
    OzrObject* ExceptionHandler() const; // the script's function "OnException"; null when there is none
    void Begin(std::shared_ptr<OzrRun> run);
    bool Compile(OzrRun& run);
    bool RunCodeOf(OzrRun& run);
    void EndRun(OzrRun::State state, std::optional<OzrError> error = {});
    void FailRun(std::optional<OzrError> error);
    void EndSoon();
    bool SweepsOn();

    uint64_t Signals() const;
    void AwaitSignalAfter(uint64_t seen);
    void Signal();

    // vm_debugging.cpp: jobs, pauses, steps
    void RunJobs();
    bool WantsPause() const;
    void AnnouncePause(const SourcePosition& position, bool isError);
    void AnnounceRunning();
    bool StayPaused(const SourcePosition& position, bool isError);
    void TakeStep();
    bool IsAtStop(const OzrCallFrame& frame);
    bool IsStepOver(const OzrCallFrame& frame);

    OzrContext& context_;
    OzrMachine machine_;
    plat::StopSignal stopping_;

    mutable std::mutex mutex_; // guards what follows, up to the next comment
    std::condition_variable changed_;
    mutable std::condition_variable idle_;
    uint64_t signals_ = 0;
    std::deque<std::shared_ptr<OzrRun>> waiting_;
    std::deque<std::function<void()>> jobs_;
    bool isRunning_ = false;
    bool isWorking_ = false;
    bool wantsPause_ = false;
    std::optional<Command> step_; // asked for and not yet begun

    std::atomic<bool> isEnding_{false};
    std::atomic<bool> isLate_{false}; // the run's time is over
    std::atomic<bool> breakpointsChanged_{false};

    // For the machine's thread alone.
    std::shared_ptr<OzrRun> current_;
    bool isStartCode_ = false;
    bool isPaused_ = false; // as the shell was told
    bool stepsInto_ = false;
    std::vector<uint32_t>
        stepFrames_; // where a step ends: the stepped frame or one of its callers, innermost first
    SourcePosition stoppedAt_;
    std::unique_ptr<class BreakpointMap> breakpoints_;
    OzrData shownError_; // the debugger has seen it already

    std::mutex startMutex_; // one starts or stops at a time
    std::thread thread_;
};
