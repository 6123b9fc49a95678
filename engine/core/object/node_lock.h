// Guards what is held for a few instructions, by one thread again and again and by others now and then: free,
// it is taken by one atomic exchange. Recursive; who finds it taken sleeps.
#pragma once

#include <atomic>

class NodeLock {
public:
    void lock() {
        if (owner_.load(std::memory_order_relaxed) == ThisThread()) {
            depth_++;
            return;
        }
        int found = Free;
        if (!state_.compare_exchange_strong(found, Taken, std::memory_order_acquire)) [[unlikely]]
            Await();
        owner_.store(ThisThread(), std::memory_order_relaxed);
    }
    void unlock() {
        if (depth_ > 0) {
            depth_--;
            return;
        }
        owner_.store(nullptr, std::memory_order_relaxed);
        if (state_.exchange(Free, std::memory_order_release) == Awaited) [[unlikely]]
            state_.notify_one();
    }

private:
    enum State : int { Free, Taken, Awaited };

    static const void* ThisThread() {
        static thread_local char mark;
        return &mark;
    }
    // Whoever has slept cannot know whether others still do, and so leaves word for them.
    void Await() {
        while (state_.exchange(Awaited, std::memory_order_acquire) != Free)
            state_.wait(Awaited, std::memory_order_relaxed);
    }

    std::atomic<int> state_{Free};
    std::atomic<const void*> owner_{nullptr};
    int depth_ = 0; // the owner's alone
};
