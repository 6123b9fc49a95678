// Which statements have a breakpoint. The debugger is asked once for all statements of a code, until its
// breakpoints change.
#pragma once

#include "engine/vm/context/debug_hooks.h"
#include "engine/vm/machine/ozr_call_frame.h"

#include <unordered_map>

class BreakpointMap {
public:
    bool Has(const DebugHooks& hooks, const OzrCallFrame& frame) {
        const uint32_t code = frame.prepared->Identity();
        return withoutAny_[code % withoutAny_.size()] != code && Seek(hooks, frame);
    }
    void Clear() { *this = {}; }

private:
    bool Seek(const DebugHooks& hooks, const OzrCallFrame& frame);

    std::array<uint32_t, 64> withoutAny_{};                 // most codes have none; asked at every statement
    std::unordered_map<uint32_t, std::vector<bool>> codes_; // by identity: a bit for each position mark
};
