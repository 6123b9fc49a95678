// The switches of the console shell.
#pragma once

#include "engine/core/classes/api_range.h"

#include <chrono>
#include <optional>
#include <string>

struct ConsoleOptions {
    std::string script; // file name or URL
    uint16_t apiWord = 0;
    Edition edition = Edition::Run;
    std::string localeFile; // empty: the installed one
    std::string workFolder; // empty: a private temporary one
    std::chrono::milliseconds timeLimit{0};
    bool dumps = false;
};

// None: wrong switches.
std::optional<ConsoleOptions> ReadOptions(int count, char** words);

extern const char usageText[];
