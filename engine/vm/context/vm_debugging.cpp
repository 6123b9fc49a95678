// What the machine's thread does between statements: jobs, pauses, breakpoints and steps, and waiting for
// answers.
#include "engine/vm/code/breakpoint_map.h"
#include "engine/vm/context/ozr_context.h"
#include "engine/vm/context/run_clock.h"
#include "platform/base/system/users_work.h"

#include <algorithm>

namespace {

// Stops the clock of a run while its user is at work.
class Halted {
public:
    explicit Halted(RunClock* clock) : clock_(clock) {
        if (clock_) clock_->Halt();
    }
    ~Halted() {
        if (clock_) clock_->Continue();
    }
    Halted(const Halted&) = delete;
    Halted& operator=(const Halted&) = delete;

private:
    RunClock* clock_;
};

} // namespace

bool OzrVm::RunAtStatementEnd(std::function<void()> job) {
    const std::lock_guard guard(mutex_);
    if (!isRunning_) return false;
    jobs_.push_back(std::move(job));
    machine_.attention |= OzrMachine::Job;
    signals_++;
    changed_.notify_all();
    return true;
}

void OzrVm::RunJobs() {
    for (;;) {
        std::function<void()> job;
        {
            const std::lock_guard guard(mutex_);
            if (jobs_.empty()) return;
            job = std::move(jobs_.front());
            jobs_.pop_front();
        }
        const OzrContext::Locked locked(context_);
        const plat::UsersWork work(false);
        job();
    }
}

void OzrVm::Send(Command command) {
    {
        const std::lock_guard guard(mutex_);
        wantsPause_ = command == Command::Break;
        step_.reset();
        if (command != Command::Break) step_ = command;
        machine_.attention |= OzrMachine::Command;
    }
    Signal();
}

void OzrVm::BreakpointsChanged() {
    breakpointsChanged_ = true;
    machine_.attention |= OzrMachine::Command;
}

bool OzrVm::WantsPause() const {
    const std::lock_guard guard(mutex_);
    return wantsPause_;
}

void OzrVm::AnnouncePause(const SourcePosition& position, bool isError) {
    if (std::exchange(isPaused_, true)) return;
    context_.PostStatus(ShellStatus::Machine, ShellStatus::Paused, 0);
    if (DebugHooks* hooks = context_.Hooks())
        hooks->OnState(isError ? DebugHooks::State::Error : DebugHooks::State::Paused, position);
}

void OzrVm::AnnounceRunning() {
    if (!std::exchange(isPaused_, false)) return;
    context_.PostStatus(ShellStatus::Machine, ShellStatus::Begin, 0);
    if (DebugHooks* hooks = context_.Hooks()) hooks->OnState(DebugHooks::State::Running, {});
}

// The lock is free meanwhile, for painting. False: the machine ends.
bool OzrVm::StayPaused(const SourcePosition& position, bool isError) {
    {
        const std::lock_guard guard(mutex_);
        wantsPause_ = true;
    }
    AnnouncePause(position, isError);
    const Halted halted(current_ ? current_->clock_.get() : nullptr);
    {
        const Lending lending(*this);
        for (;;) {
            const uint64_t seen = Signals();
            RunJobs();
            if (IsEnding() || !WantsPause()) break;
            AwaitSignalAfter(seen);
        }
    }
    if (IsEnding()) return false;
    AnnounceRunning();
    return true;
}

bool OzrVm::OnAttention(OzrCallFrame& frame) {
    if (!IsOwnThread()) return true;
    constexpr uint32_t once = OzrMachine::Command | OzrMachine::Job | OzrMachine::LockWanted;
    uint32_t asked = machine_.attention;
    if (asked & once) asked = machine_.attention.fetch_and(~once); // rare, while steps and breakpoints last
    if (IsEnding()) return stoppedAt_ = frame.Position(), false;
    if (asked & OzrMachine::Job) RunJobs();
    if ((asked & OzrMachine::LockWanted) && isStartCode_) const Lending lending(*this);
    if (asked & OzrMachine::Command) TakeStep();
    if (((asked & OzrMachine::Command) && WantsPause()) || IsAtStop(frame)) {
        if (!StayPaused(frame.Position(), false)) return false;
        TakeStep();
    }
    return !IsEnding();
}

// Also brings the lasting requests for attention up to date.
void OzrVm::TakeStep() {
    std::optional<Command> step;
    {
        const std::lock_guard guard(mutex_);
        step = std::exchange(step_, std::nullopt);
        if (step || wantsPause_) stepFrames_.clear(), stepsInto_ = false;
    }
    if (step == Command::Step) {
        stepsInto_ = true;
    } else if (step && step != Command::Continue) {
        const std::vector<FrameView> frames = machine_.Frames();
        for (size_t i = step == Command::StepOut; i < frames.size(); i++)
            if (!frames[i].position.resourceId.empty()) stepFrames_.push_back(frames[i].identity);
    }
    if (breakpointsChanged_.exchange(false)) breakpoints_->Clear();
    const DebugHooks* hooks = context_.Hooks();
    const uint32_t lasting = (stepsInto_ || !stepFrames_.empty() ? OzrMachine::Step : 0u) |
                             (hooks && hooks->HasBreakpoints() ? OzrMachine::Breakpoints : 0u);
    machine_.attention &= ~uint32_t(OzrMachine::Step | OzrMachine::Breakpoints);
    machine_.attention |= lasting;
}

bool OzrVm::IsAtStop(const OzrCallFrame& frame) {
    if (frame.binding) return false;
    if ((stepsInto_ || IsStepOver(frame)) && frame.HasResourceId()) {
        stepsInto_ = false;
        stepFrames_.clear();
        return true;
    }
    return (machine_.attention & OzrMachine::Breakpoints) && breakpoints_->Has(*context_.Hooks(), frame);
}

// For code that nothing has begun yet: what is stepped over lies in frames that stand.
bool OzrVm::MayStopIn(const PreparedCode& code) {
    if (!IsOwnThread()) return false;
    if (stepsInto_) return true;
    return (machine_.attention & OzrMachine::Breakpoints) && breakpoints_->HasAny(*context_.Hooks(), code);
}

// The innermost of the frames that is still there is the one to stop in. Frames are numbered as they begin,
// so those with a later number than the running one have ended.
bool OzrVm::IsStepOver(const OzrCallFrame& frame) {
    const auto hasEnded = [&](uint32_t identity) {
        return static_cast<int32_t>(identity - frame.identity) > 0;
    };
    while (!stepFrames_.empty() && hasEnded(stepFrames_.front())) stepFrames_.erase(stepFrames_.begin());
    return !stepFrames_.empty() && stepFrames_.front() == frame.identity;
}

bool OzrVm::HasShown(const OzrData& error) const {
    return IsOwnThread() && error.IsReference() && shownError_.IsReference() &&
           error.Node() == shownError_.Node();
}

// While the frames still stand, so that there is a stack to look at. One error fails one call after the
// other.
void OzrVm::OnUncaught(const SourcePosition& position) {
    if (!IsOwnThread() || IsEnding() || (!isStartCode_ && ExceptionHandler())) return;
    if (!context_.Hooks()) {
        if (!context_.Errors().IsClear()) context_.coreDump.OfEndingError(); // while its frames still stand
        return;
    }
    OzrData error = context_.Errors().Pending();
    if (HasShown(error)) return;
    shownError_ = std::move(error);
    // A script that does not compile has no frame: only its error knows the place.
    constexpr int errorColour = 15;
    const std::optional<OzrError> shown = context_.Errors().Get();
    if (shown) context_.DebugOutput(errorColour, shown->Line() + "\n");
    StayPaused(shown && !shown->position.resourceId.empty() ? shown->position : position, true);
    TakeStep();
}

// The answer stays in the queue while the machine is paused.
NodeRef<OzrEventObject> OzrVm::WaitForAnswer(const ShellMessage& message) {
    const SourcePosition position = machine_.CurrentPosition();
    const Halted halted(current_ ? current_->clock_.get() : nullptr);
    const Lending lending(*this);
    for (;;) {
        const uint64_t seen = Signals();
        if (WantsPause()) {
            AnnouncePause(position, false);
        } else {
            AnnounceRunning();
            if (NodeRef<OzrEventObject> answer = context_.Events().TakeAnswer(message)) return answer;
        }
        if (IsEnding()) return {};
        RunJobs();
        AwaitSignalAfter(seen);
    }
}
