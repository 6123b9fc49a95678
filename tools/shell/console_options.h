// The switches of the console shell.
#pragma once

#include "tools/console/console_program.h"

#include <optional>

struct ConsoleOptions : ConsoleRun {
    uint16_t apiWord = 0;
    Edition edition = Edition::Run;
};

// None: wrong switches.
std::optional<ConsoleOptions> ReadOptions(int count, char** words);

extern const char usageText[];
