// Whether the next key may go: all that the one before has caused is done. Its events have run, the focus has
// moved, the views are up to date.
#pragma once

#include <cstdint>
#include <optional>

class InputRest {
public:
    struct Work {
        bool isSettled;   // nothing is left to do
        uint64_t scripts; // that have begun so far
        int64_t now;      // milliseconds
    };

    void OnInput() { waitsSince_ = {}; }
    bool LetsNextGo(const Work& work); // asked again and again while it waits

private:
    std::optional<Work> waitsSince_;
};
