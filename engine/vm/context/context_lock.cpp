#include "engine/vm/context/context_lock.h"

#include <algorithm>
#include <cassert>

bool ContextLock::Lock(std::chrono::milliseconds time) {
    std::unique_lock guard(mutex_);
    const auto self = std::this_thread::get_id();
    if (levels_ == 0 || owner_ == self) {
        owner_ = self;
        levels_++;
        return true;
    }
    Waiter waiter{.thread = self, .granted = {}};
    waiters_.push_back(&waiter);
    if (onWaiting) onWaiting();
    const auto isOwner = [&] { return waiter.isOwner; };
    if (time.count() == 0)
        waiter.granted.wait(guard, isOwner);
    else if (!waiter.granted.wait_for(guard, time, isOwner)) {
        waiters_.erase(std::find(waiters_.begin(), waiters_.end(), &waiter));
        return false;
    }
    return true;
}

// Nobody can come in between: the first waiter owns the lock before it wakes up.
void ContextLock::HandOver() {
    levels_ = 0;
    owner_ = {};
    if (waiters_.empty()) return;
    Waiter& next = *waiters_.front();
    waiters_.pop_front();
    owner_ = next.thread;
    levels_ = 1;
    next.isOwner = true;
    next.granted.notify_one();
}

void ContextLock::Unlock() {
    const std::lock_guard guard(mutex_);
    assert(levels_ > 0 && owner_ == std::this_thread::get_id());
    if (levels_ > 1)
        levels_--;
    else
        HandOver();
}

bool ContextLock::IsMine() const {
    const std::lock_guard guard(mutex_);
    return levels_ > 0 && owner_ == std::this_thread::get_id();
}

int ContextLock::Lend() {
    const std::lock_guard guard(mutex_);
    if (levels_ == 0 || owner_ != std::this_thread::get_id()) return 0;
    const int levels = levels_;
    HandOver();
    return levels;
}

void ContextLock::Regain(int levels) {
    if (levels == 0) return;
    Lock(std::chrono::milliseconds(0));
    const std::lock_guard guard(mutex_);
    levels_ = levels;
}
