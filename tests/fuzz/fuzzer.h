// A fuzzing target feeds damaged inputs to a room, which must neither crash nor break its own promises. It
// defines FuzzCases; fuzzer.cpp makes libFuzzer's entry point of them, and a simple driver for `./test`.
#pragma once

#include <functional>
#include <string>
#include <vector>

struct FuzzCase {
    using Texts = std::vector<std::string>;

    const char* name;
    Texts seeds;                                   // sound inputs to begin with
    Texts words;                                   // pieces that damage more than random bytes do
    std::function<bool(const std::string&)> holds; // false: a promise is broken
    int rounds = 5'000;                            // of the simple driver: a few seconds
};

// Called once. The first byte of an input picks the case that gets the rest.
std::vector<FuzzCase> FuzzCases();
