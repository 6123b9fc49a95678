// Runs one script for a program of the console: prints what it prints, and its errors as FILE(LINE): message.
#pragma once

#include "engine/core/classes/ozr_class_catalog.h"

#include <chrono>
#include <functional>

class OzrContext;

enum ExitCode { Done = 0, DoesNotCompile = 1, EndedByError = 2, WrongSwitches = 64 };

struct ConsoleRun {
    std::string script;     // file name or URL
    std::string localeFile; // empty: the installed one
    std::string workFolder; // empty: a private temporary one
    std::chrono::milliseconds timeLimit{0};
    bool dumps = false; // its code, in place of running it

    // When the script has done everything without an error, under the context's lock. False: it has failed.
    std::function<bool(OzrContext&)> afterwards;
};

int RunOnConsole(ConsoleRun run, std::shared_ptr<const OzrClassCatalog> classes); // an ExitCode
