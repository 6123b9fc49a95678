// What a designer tells the runtime for a test run: by switches, or in the query of the start URL.
#pragma once

#include "platform/base/types.h"

#include <optional>
#include <string>
#include <vector>

// The screen of the device that a project is made for.
struct DeviceProfile {
    plat::SIZE portrait{}, landscape{};
    int barHeight = 26, shownBars = 15, system = 0; // an OsType
    bool turns = false, startsInLandscape = false;

    bool IsGiven() const { return portrait.cx > 0 && portrait.cy > 0; }
    plat::SIZE ViewSize(bool isTurned, uint16_t apiWord) const; // the room of bars that do not show counts in
};

struct TestRunOptions {
    std::string designerVersion, linkId, tempFolder; // of the local link
    std::string host;                                // "host:port" of a designer on another machine
    std::vector<std::string> imports;                // URLs, in UTF-8
    std::string product, compatible;
    std::string standardFont, fixedFont;
    DeviceProfile device;
    int profile = 0, stack = 0, securityLevel = 2;
    bool logsEvents = false;
    std::string stranger; // the key of a project that is not the user's own

    bool HasLink() const { return !linkId.empty() || !host.empty(); }
    std::optional<uint16_t> ApiWord() const; // of product and version; none when they name nothing
};

struct StartOptions;
struct StartRequest;

void ApplyTestRun(const TestRunOptions& options, StartRequest& request);

// Sets the URL, and takes the designer's settings off its query. False: they name a target that we are not.
bool TakeRemoteStart(std::string url, const std::string& designerHost, StartOptions& options);
