// What benchmarks measure with. A program that includes this ends when one of its pieces of work does not.
#pragma once

#include <algorithm>
#include <chrono>
#include <csignal>
#include <cstdio>
#include <string_view>
#include <sys/resource.h>
#include <unistd.h>

// No benchmark has a user: the message of an error would wait for its answer for ever.
class TimeLimit {
public:
    TimeLimit() {
        std::signal(SIGALRM, End);
        Restart();
    }
    static void Restart() { alarm(120); }

private:
    static void End(int) {
        constexpr std::string_view message =
            "  NO END after two minutes of the next work: the message of an error may wait for an answer\n";
        _exit(write(STDOUT_FILENO, message.data(), message.size()) < 0 ? 2 : 1);
    }
};
inline const TimeLimit limitOfAllWork;

// In milliseconds, with that of programs that have been waited for. Other work on the machine does not change
// it.
inline double ProcessorTime() {
    double time = 0;
    for (const auto who : {RUSAGE_SELF, RUSAGE_CHILDREN}) {
        rusage usage{};
        getrusage(who, &usage);
        for (const timeval& part : {usage.ru_utime, usage.ru_stime})
            time += 1e3 * static_cast<double>(part.tv_sec) + static_cast<double>(part.tv_usec) / 1e3;
    }
    return time;
}

// For work that waits or that several threads share.
inline double ClockTime() {
    return std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now().time_since_epoch())
        .count();
}

inline double PeakMegabytes() {
    rusage usage{};
    getrusage(RUSAGE_SELF, &usage);
    return static_cast<double>(usage.ru_maxrss) / 1024;
}

using Clock = double (*)();

template <class Work>
double MeanTime(int times, const Work& work, Clock now = ProcessorTime) {
    TimeLimit::Restart();
    const double start = now();
    for (int i = 0; i < times; ++i) work(i);
    return (now() - start) / times;
}

template <class Work>
double BestTime(int rounds, const Work& work, Clock now = ProcessorTime) {
    double best = 1e9;
    for (int round = 0; round < rounds; ++round)
        best = std::min(best, MeanTime(1, [&](int) { work(); }, now));
    return best;
}

inline void Report(std::string_view name, double value, const char* unit = "ms") {
    std::printf("%-56.*s %9.2f %s\n", static_cast<int>(name.size()), name.data(), value, unit);
    std::fflush(stdout);
}

template <class Work>
void Measure(std::string_view name, int rounds, const Work& work, Clock now = ProcessorTime) {
    Report(name, BestTime(rounds, work, now));
}

// Keeps the compiler from leaving out what nobody reads.
template <class Value>
void Use(Value&& value) {
    asm volatile("" : : "g"(&value) : "memory");
}

// For operations far shorter than a clock's steps.
template <class Work>
void MeasureOperation(std::string_view name, const Work& work) {
    double best = 1e9;
    for (int round = 0; round < 5; ++round) best = std::min(best, MeanTime(400000, work));
    Report(name, best * 1e6, "ns");
}
