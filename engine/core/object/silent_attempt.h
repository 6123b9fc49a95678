// While something is tried that may fail: the error of a failure is forgotten, one from before stays.
#pragma once

#include "engine/core/object/context_services.h"

class SilentAttempt {
public:
    explicit SilentAttempt(IOzrErrors& errors) : errors_(errors), hadError_(!errors.IsClear()) {}
    ~SilentAttempt() {
        if (!hadError_) errors_.Clear();
    }
    SilentAttempt(const SilentAttempt&) = delete;
    SilentAttempt& operator=(const SilentAttempt&) = delete;

private:
    IOzrErrors& errors_;
    const bool hadError_;
};
