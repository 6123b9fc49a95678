// What the runtime starts with, and the command line that says it.
#pragma once

#include "device/debug/test_run_options.h"
#include "engine/core/classes/api_range.h"

#include <optional>
#include <span>
#include <string>

struct StartOptions {
    std::string url; // a URL or the name of a file, in UTF-8; empty: the start form
    uint16_t apiWord = 0x0452;
    Edition edition = Edition::Run;
    std::string workFolder = {};    // holds the cache and the files of scripts; empty: the user's own
    std::string scaling = {};       // "auto", or factors such as "h1.5,v1.5,f1.5"
    std::string programFolder = {}; // with "settings.v4", "dll" and "invoker"; empty: where the program lies
    std::string proxy = {};         // "host:port" or a URL; "*": none
    std::optional<int> fontQuality = {};
    int coreDump = 1; // 0: no dump at a fatal error
    bool usesMouse = false;
    bool forces = false; // a runtime that runs already is to open the URL
    bool tellsVersion = false, tellsUsage = false;
    TestRunOptions testRun = {};
};

// The words behind the program's name. What is secret in them is overwritten, since others can read a command
// line. An unknown switch gets a line on standard error.
StartOptions ParseCommandLine(std::span<char*> words);
std::string UsageText();

bool IsUrl(std::string_view text);
// A URL as it is; the name of a file, also behind "file:", from the top folder on.
std::string AbsoluteTarget(std::string_view text);
