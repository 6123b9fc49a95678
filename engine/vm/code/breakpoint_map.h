// Which statements have a breakpoint. The debugger is asked once for all statements of a code, until its
// breakpoints change.
#pragma once

#include "engine/vm/context/debug_hooks.h"
#include "engine/vm/machine/ozr_call_frame.h"

#include <unordered_map>

class BreakpointMap {
public:
    // The statement that the frame has just come to.
    bool Has(const DebugHooks& hooks, const OzrCallFrame& frame) {
        return !KnowsNone(*frame.prepared) && IsAtOne(hooks, frame);
    }
    bool HasAny(const DebugHooks& hooks, const PreparedCode& code);
    void Clear() { *this = {}; }

private:
    bool KnowsNone(const PreparedCode& code) const {
        return withoutAny_[code.Identity() % withoutAny_.size()] == code.Identity();
    }
    bool IsAtOne(const DebugHooks& hooks, const OzrCallFrame& frame);
    const std::vector<bool>& Seek(const DebugHooks& hooks, const PreparedCode& code,
                                  std::string_view resourceId);

    std::array<uint32_t, 64> withoutAny_{};                 // most codes have none; asked at every statement
    std::unordered_map<uint32_t, std::vector<bool>> codes_; // by identity: a bit for each position mark
};
