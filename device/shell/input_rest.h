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

    void OnDelivering(const Work& before, bool isUsersWork);
    void OnDelivered(const Work& after);
    void OnAnswered() { isUsersWork_ = true; } // a script's question: what it goes on to do
    bool LetsNextGo(const Work& work);         // asked again and again while it waits

    // Else what scripts do now comes unasked: from a timer, or with a server's answer.
    bool IsUsersWork() const { return isUsersWork_; }

private:
    std::optional<Work> waitsSince_;
    bool isCause_ = true, isUsersWork_ = false; // whether what is left to do is due to that input
};
