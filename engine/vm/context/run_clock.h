// Measures how long a run takes, without the time in which it waits for its user, and tells when it takes too
// long.
#pragma once

#include <chrono>
#include <condition_variable>
#include <functional>
#include <mutex>
#include <thread>

class RunClock {
public:
    RunClock(std::chrono::milliseconds limit, std::function<void()> onLate);
    ~RunClock();
    RunClock(const RunClock&) = delete;
    RunClock& operator=(const RunClock&) = delete;

    void Halt();
    void Continue();

private:
    using Clock = std::chrono::steady_clock;
    void Watch();

    const std::function<void()> onLate_;
    std::mutex mutex_;
    std::condition_variable changed_;
    Clock::duration left_;
    Clock::time_point since_; // while it runs
    int halts_ = 0;
    bool isOver_ = false;
    std::thread thread_;
};
