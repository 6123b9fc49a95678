#include "engine/vm/context/run_clock.h"

RunClock::RunClock(std::chrono::milliseconds limit, std::function<void()> onLate)
    : onLate_(std::move(onLate)), left_(limit), since_(Clock::now()), thread_([this] { Watch(); }) {}

RunClock::~RunClock() {
    {
        const std::lock_guard guard(mutex_);
        isOver_ = true;
    }
    changed_.notify_one();
    thread_.join();
}

void RunClock::Halt() {
    const std::lock_guard guard(mutex_);
    if (halts_++ == 0) left_ -= Clock::now() - since_;
    changed_.notify_one();
}

void RunClock::Continue() {
    const std::lock_guard guard(mutex_);
    if (--halts_ == 0) since_ = Clock::now();
    changed_.notify_one();
}

void RunClock::Watch() {
    std::unique_lock guard(mutex_);
    while (!isOver_) {
        if (halts_ > 0) {
            changed_.wait(guard);
        } else if (Clock::now() - since_ >= left_) {
            guard.unlock();
            onLate_();
            return;
        } else {
            changed_.wait_until(guard, since_ + left_);
        }
    }
}
