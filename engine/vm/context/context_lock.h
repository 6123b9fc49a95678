// The lock under which a context's scripts run and its views are synchronised. Recursive; waiters are served
// in order.
#pragma once

#include <chrono>
#include <condition_variable>
#include <deque>
#include <functional>
#include <mutex>
#include <thread>

class ContextLock {
public:
    bool Lock(std::chrono::milliseconds time); // 0: no limit
    void Unlock();
    bool IsMine() const;

    // Lets go of every level that the calling thread holds, and takes them all back.
    int Lend();
    void Regain(int levels);

    // Called when somebody begins to wait; it must not touch the lock.
    std::function<void()> onWaiting;

private:
    struct Waiter {
        std::thread::id thread;
        std::condition_variable granted;
        bool isOwner = false;
    };
    void HandOver();

    mutable std::mutex mutex_;
    std::thread::id owner_;
    int levels_ = 0;
    std::deque<Waiter*> waiters_;
};
