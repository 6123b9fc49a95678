#include "engine/vm/context/ozr_run.h"

#include "engine/vm/context/run_clock.h"

OzrRun::OzrRun(SourceForm form, std::string source, SourcePosition position,
               std::chrono::milliseconds timeLimit)
    : form_(form), source_(std::move(source)), position_(std::move(position)), timeLimit_(timeLimit) {}

OzrRun::OzrRun(OzrData code, SourcePosition position, std::chrono::milliseconds timeLimit)
    : code_(std::move(code)), position_(std::move(position)), timeLimit_(timeLimit) {}

OzrRun::~OzrRun() = default;

OzrRun::State OzrRun::GetState() const {
    const std::lock_guard guard(mutex_);
    return state_;
}

std::optional<OzrError> OzrRun::Error() const {
    const std::lock_guard guard(mutex_);
    return error_;
}

OzrData OzrRun::Result() const {
    const std::lock_guard guard(mutex_);
    return result_;
}

bool OzrRun::WaitFor(std::chrono::milliseconds time) const {
    std::unique_lock guard(mutex_);
    const auto isOver = [this] { return state_ > State::Running; };
    if (time.count() > 0) return ended_.wait_for(guard, time, isOver);
    ended_.wait(guard, isOver);
    return true;
}

void OzrRun::Cancel() {
    std::unique_lock guard(mutex_);
    if (state_ == State::Waiting) {
        state_ = State::Running; // so that nobody begins it before it has ended
        guard.unlock();
        End(State::Stopped, {});
    } else if (cancel_) {
        cancel_();
    }
}

void OzrRun::WhenOver(std::function<void()> callback) {
    {
        const std::lock_guard guard(mutex_);
        if (state_ <= State::Running) return callbacks_.push_back(std::move(callback));
    }
    callback();
}

// False: it was cancelled before.
bool OzrRun::Begin(std::function<void()> cancel) {
    const std::lock_guard guard(mutex_);
    if (state_ != State::Waiting) return false;
    state_ = State::Running;
    cancel_ = std::move(cancel);
    return true;
}

void OzrRun::End(State state, std::optional<OzrError> error) {
    std::vector<std::function<void()>> callbacks;
    {
        const std::lock_guard guard(mutex_);
        if (state_ > State::Running) return;
        state_ = state;
        error_ = std::move(error);
        cancel_ = nullptr;
        callbacks.swap(callbacks_);
        ended_.notify_all();
    }
    for (const auto& callback : callbacks) callback();
}

void OzrRun::SetResult(OzrData result) {
    const std::lock_guard guard(mutex_);
    result_ = std::move(result);
}
