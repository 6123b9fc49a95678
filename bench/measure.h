// Measures short pieces of work: the best of some rounds, in nanoseconds.
#pragma once

#include <algorithm>
#include <chrono>
#include <cstdio>

// Keeps the compiler from leaving out what nobody reads.
template <class Value>
void Use(Value&& value) {
    asm volatile("" : : "g"(&value) : "memory");
}

template <class Work>
void Measure(const char* name, Work work) {
    constexpr int Rounds = 5, Times = 400000;
    double best = 1e9;
    for (int round = 0; round < Rounds; ++round) {
        const auto start = std::chrono::steady_clock::now();
        for (int i = 0; i < Times; ++i) work(i);
        const std::chrono::duration<double, std::nano> time = std::chrono::steady_clock::now() - start;
        best = std::min(best, time.count() / Times);
    }
    std::printf("%-44s %8.1f ns\n", name, best);
}
