#include "device/shell/input_rest.h"

// A script that sends itself events without end never rests, and the key that is to stop it must get through.
bool InputRest::LetsNextGo(const Work& work) {
    constexpr int64_t longestWait = 2000;
    constexpr uint64_t mostScripts = 100;
    if (work.isSettled) return waitsSince_ = {}, true;
    if (!waitsSince_) waitsSince_ = work;
    return work.now - waitsSince_->now > longestWait && work.scripts - waitsSince_->scripts > mostScripts;
}
