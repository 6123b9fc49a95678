// A private folder that goes with the program, also when a signal ends it: SIGINT, SIGTERM, SIGHUP or
// SIGPIPE. The exit code is then that of the signal, as without the folder, and one that was ignored stays
// ignored.
#pragma once

#include "platform/base/files/files.h"

#include <mutex>
#include <thread>

class PassingFolder {
public:
    PassingFolder();  // throws std::system_error; there may be one at a time
    ~PassingFolder(); // does not return once a signal has come

    const std::string& Name() const { return folder_.Name(); }
    static bool IsEnding(); // what fails from now on, fails for that

private:
    void Remove();
    void AwaitSignal();

    plat::TempFolder folder_;
    std::once_flag isRemoved_;
    std::jthread thread_;
};
