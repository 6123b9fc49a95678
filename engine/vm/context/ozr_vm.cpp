#include "engine/vm/context/ozr_vm.h"

#include "engine/core/value/ozr_errors.h"
#include "engine/vm/code/breakpoint_map.h"
#include "engine/vm/context/ozr_context.h"
#include "engine/vm/context/run_clock.h"
#include "engine/vm/context/unforgiven_error.h"
#include "engine/vm/events/event_dispatch.h"
#include "platform/base/system/users_work.h"

#include <cassert>

namespace {

thread_local const OzrVm* driven = nullptr; // by this thread

} // namespace

OzrVm::OzrVm(OzrContext& context)
    : context_(context), machine_(context, *this), breakpoints_(std::make_unique<BreakpointMap>()) {}

OzrVm::~OzrVm() {
    Stop();
}

bool OzrVm::IsOwnThread() const {
    return driven == this;
}

void OzrVm::Start() {
    assert(!IsOwnThread());
    const std::lock_guard starting(startMutex_);
    if (IsRunning() && !IsEnding()) return;
    if (thread_.joinable()) thread_.join();
    isEnding_ = isLate_ = false;
    breakpointsChanged_ = true;
    stopping_.Reset();
    machine_.attention = OzrMachine::Command; // breakpoints may be set already
    {
        const std::lock_guard guard(mutex_);
        isRunning_ = isWorking_ = true;
        wantsPause_ = false;
        step_.reset();
    }
    try {
        thread_ = std::thread([this] { ThreadMain(); });
    } catch (...) {
        const std::lock_guard guard(mutex_);
        isRunning_ = isWorking_ = false;
        throw;
    }
}

void OzrVm::Refuse(OzrRun& run) {
    context_.Errors().SetErrorAt("OZR", OzrErrors::ThreadNotStarted, run.position_);
    run.End(OzrRun::State::Failed, context_.Errors().Report());
}

void OzrVm::Stop() {
    assert(!IsOwnThread() && !context_.Mutex().IsMine());
    const std::lock_guard stopping(startMutex_);
    if (!thread_.joinable()) return;
    EndSoon();
    thread_.join();
}

bool OzrVm::StopWithin(std::chrono::milliseconds patience) {
    assert(!IsOwnThread() && !context_.Mutex().IsMine());
    {
        const std::lock_guard stopping(startMutex_);
        if (!thread_.joinable()) return true;
        EndSoon();
        std::unique_lock guard(mutex_);
        if (!idle_.wait_for(guard, patience, [this] { return !isRunning_; })) return false;
    }
    Stop();
    return true;
}

// Every call that waits for something ends; the script does so at its next statement.
void OzrVm::EndSoon() {
    isEnding_ = true;
    machine_.attention |= OzrMachine::Abort;
    stopping_.Set();
    Signal();
}

bool OzrVm::IsRunning() const {
    const std::lock_guard guard(mutex_);
    return isRunning_;
}

uint64_t OzrVm::Signals() const {
    const std::lock_guard guard(mutex_);
    return signals_;
}

void OzrVm::Signal() {
    const std::lock_guard guard(mutex_);
    signals_++;
    changed_.notify_all();
}

// It counts as working from here on, however late its thread comes to run.
void OzrVm::Wake() {
    const std::lock_guard guard(mutex_);
    isWorking_ = isRunning_;
    signals_++;
    changed_.notify_all();
}

void OzrVm::AwaitSignalAfter(uint64_t seen) {
    std::unique_lock guard(mutex_);
    changed_.wait(guard, [&] { return signals_ != seen; });
}

bool OzrVm::Enqueue(std::shared_ptr<OzrRun> run) {
    const std::lock_guard guard(mutex_);
    if (!isRunning_ || IsEnding()) return false;
    waiting_.push_back(std::move(run));
    signals_++;
    changed_.notify_all();
    return true;
}

bool OzrVm::IsIdle() const {
    const std::lock_guard guard(mutex_);
    return !isRunning_ || (!isWorking_ && waiting_.empty() && jobs_.empty() && context_.Events().IsEmpty());
}

bool OzrVm::WaitIdle(std::chrono::milliseconds time) const {
    std::unique_lock guard(mutex_);
    const auto isIdle = [this] {
        return !isRunning_ ||
               (!isWorking_ && waiting_.empty() && jobs_.empty() && context_.Events().IsEmpty());
    };
    if (time.count() > 0) return idle_.wait_for(guard, time, isIdle);
    idle_.wait(guard, isIdle);
    return true;
}

void OzrVm::ThreadMain() {
    driven = this;
    isPaused_ = stepsInto_ = false;
    stepFrames_.clear();
    shownError_.SetNull();
    const OzrContext::RunningHere here(&context_);
    context_.PostStatus(ShellStatus::Machine, ShellStatus::Begin, 0);
    for (;;) {
        const uint64_t seen = Signals(); // first: a stop that comes after it ends the wait below
        if (IsEnding()) break;
        if (WantsPause())
            AnnouncePause({}, false);
        else
            AnnounceRunning();
        if (context_.Events().IsEmpty()) context_.PostSync();
        const bool hasWorked = WorkSafely();
        if (SweepsOn() || hasWorked) continue;
        std::unique_lock guard(mutex_);
        if (signals_ != seen) continue;
        isWorking_ = false;
        idle_.notify_all();
        changed_.wait(guard, [&] { return signals_ != seen; });
        isWorking_ = true;
    }
    Finish();
    driven = nullptr;
}

// Released nodes go in slices, while others may have the lock. True: some are left.
bool OzrVm::SweepsOn() {
    constexpr int slice = 80, longerSlice = 160; // milliseconds
    OzrObjectManager& objects = context_.Objects();
    if (!objects.HasUnfinishedSweep() && objects.CountDeadNodes() == 0) return false;
    objects.CollectGarbage(objects.HasUnfinishedSweep() ? longerSlice : slice, false);
    return objects.HasUnfinishedSweep();
}

// The lock is handed on between two events when somebody waits for it. Events may bring forth others without
// end, so dead objects go after some of them, and earlier when many wait.
bool OzrVm::HandleEvents() {
    constexpr int most = 1000;
    constexpr size_t manyNodes = 10000;
    const OzrObjectManager& objects = context_.Objects();
    OzrEventQueue& events = context_.Events();
    if (events.IsEmpty()) return false;
    for (int i = 0; i < most && !IsEnding() && !events.IsEmpty(); i++) {
        // What the user's key has done shows before a server's answer is heard, as it does before a timer.
        if (events.IsNextUnasked()) context_.Shell().AwaitUsersViews();
        const OzrContext::Locked locked(context_);
        if (!HandleEntry(events.Pop()) && !Dismissed()) break;
        if (objects.CountDeadNodes() >= manyNodes && !objects.HasUnfinishedSweep()) break;
    }
    return true;
}

// What native code throws outside of any frame, memory that runs out first of all, ends the machine in order.
bool OzrVm::WorkSafely() {
    try {
        return Work();
    } catch (const std::exception& thrown) {
        context_.Errors().SetError("OZR", OzrErrors::ExecutionFailed, {thrown.what()});
        FailRun(context_.Errors().Report());
        return true;
    }
}

// All events, or else one run. False: there is nothing to do.
bool OzrVm::Work() {
    RunJobs();
    if (HandleEvents()) return true;
    if (current_) return EndRun(OzrRun::State::Done), true;
    std::shared_ptr<OzrRun> next;
    {
        const std::lock_guard guard(mutex_);
        if (waiting_.empty()) return false;
        next = std::move(waiting_.front());
        waiting_.pop_front();
    }
    const OzrContext::Locked locked(context_);
    const plat::UsersWork work(false);
    Begin(std::move(next));
    return true;
}

bool OzrVm::HandleEntry(const OzrEventQueue::Entry& entry) {
    const plat::UsersWork work(entry.cause);
    eventBegan = std::chrono::steady_clock::now();
    if (entry.change) return entry.change(), true;
    if (!entry.event) return true; // somebody has cleared the queue
    const bool isDone = DispatchEvent(context_, *entry.event);
    if (isDone) entry.event->SetTarget(nullptr);
    return isDone;
}

OzrObject* OzrVm::ExceptionHandler() const {
    static const NameKey handlerName("OnException");
    const OzrObject* root = context_.Root();
    OzrObject* found = root ? context_.Objects().FindChildObject(*root, handlerName) : nullptr;
    return found && found->Class().IsFunction() ? found : nullptr;
}

static std::unique_ptr<ShellError> MessageOf(const OzrError& error) {
    auto message = std::make_unique<UnforgivenError>();
    message->code = error.code;
    message->package = error.package;
    message->text = error.Line();
    message->message = error.text;
    message->position = error.position;
    return message;
}

// Whether the machine goes on after an error that left an event's handlers: the script's "OnException"
// decides.
bool OzrVm::Dismissed() {
    if (IsEnding()) return false;
    const std::optional<OzrError> error = context_.Errors().Get();
    if (const NodeRef<OzrObject> handler(ExceptionHandler()); handler) {
        OzrData callee, exception = context_.Errors().Pending(), answer;
        callee.SetReference(handler.get());
        context_.Errors().Dismiss();
        if (machine_.Call(callee, {&exception, 1}, answer) && context_.ToBoolean(answer) &&
            answer.ToBoolean())
            return true;
    }
    // An error of "OnException" itself, or the first one when there is no such function.
    const std::optional<OzrError> reported = context_.Errors().Report();
    if (!reported) context_.PostShellMessage(MessageOf(error.value_or(OzrError())));
    FailRun(reported ? reported : error);
    return false;
}

void OzrVm::Begin(std::shared_ptr<OzrRun> run) {
    if (!run->Begin([this] { EndSoon(); })) return; // cancelled meanwhile
    current_ = std::move(run);
    if (current_->timeLimit_.count() > 0)
        current_->clock_ = std::make_unique<RunClock>(current_->timeLimit_, [this] {
            isLate_ = true;
            EndSoon();
        });
    stoppedAt_ = current_->position_;
    isStartCode_ = true;
    const bool isDone = RunCodeOf(*current_);
    isStartCode_ = false;
    if (isDone || IsEnding() || !current_) return;
    FailRun(context_.Errors().Report());
}

bool OzrVm::Compile(OzrRun& run) {
    return run.form_ == OzrRun::File ? context_.CompileFile(run.source_, run.position_, run.code_)
                                     : context_.Compile(std::move(run.source_), run.position_, run.code_);
}

bool OzrVm::RunCodeOf(OzrRun& run) {
    if (!context_.CreateGlobals()) return false;
    if (run.code_.IsUndefined() && !Compile(run)) {
        if (!IsEnding()) EndRun(OzrRun::State::DidNotCompile, context_.Errors().Report());
        return false;
    }
    RunRequest request;
    request.code = run.code_;
    request.self.SetReference(context_.Root());
    request.position = run.position_;
    request.isTopLevel = true;
    OzrData result;
    if (!RunFrame(request, result)) return false;
    run.SetResult(std::move(result));
    return true;
}

void OzrVm::EndRun(OzrRun::State state, std::optional<OzrError> error) {
    if (!current_) return;
    const std::shared_ptr<OzrRun> ended = std::exchange(current_, nullptr);
    ended->clock_.reset();
    ended->End(state, std::move(error));
}

// The machine ends with the run. Who then begins the next one must find it ending, or that run would go too.
void OzrVm::FailRun(std::optional<OzrError> error) {
    EndSoon();
    EndRun(OzrRun::State::Failed, std::move(error));
}

bool OzrVm::RunFrame(const RunRequest& request, OzrData& result) {
    if (IsOwnThread() && !machine_.HasFrame() && WantsPause() && !StayPaused({}, false)) return false;
    const OzrContext::RunningHere here(&context_);
    const OzrContext::ScriptStatus status(context_);
    return machine_.Run(request, result);
}

void OzrVm::Finish() {
    context_.Events().Clear();
    context_.Errors().Clear();
    shownError_.SetNull();
    if (isLate_ && current_) {
        context_.Errors().SetErrorAt("OZR", OzrErrors::TimeIsOver, stoppedAt_);
        EndRun(OzrRun::State::Failed, context_.Errors().Report());
    }
    EndRun(OzrRun::State::Stopped);
    context_.PostStatus(ShellStatus::Machine, ShellStatus::End, 0);
    std::deque<std::shared_ptr<OzrRun>> dropped;
    for (;;) {
        RunJobs();
        const std::lock_guard guard(mutex_);
        if (!jobs_.empty()) continue;
        isRunning_ = isWorking_ = false;
        dropped.swap(waiting_);
        idle_.notify_all();
        break;
    }
    for (const auto& run : dropped) run->End(OzrRun::State::Stopped, {});
}

void OzrVm::SetMaxCallDepth(int frames) {
    machine_.SetMaxDepth(frames);
}

OzrVm::Lending::Lending(OzrVm& vm) : vm_(vm), levels_(vm.context_.Mutex().Lend()) {}

OzrVm::Lending::~Lending() {
    vm_.context_.Mutex().Regain(levels_);
    if (vm_.IsEnding() && vm_.machine_.HasFrame()) vm_.stoppedAt_ = vm_.machine_.CurrentPosition();
}
