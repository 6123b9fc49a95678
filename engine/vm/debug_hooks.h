// What a debugger wants to hear of a context. Null by default: without one it costs a null test where
// something rare happens.
#pragma once

#include "engine/core/context_services.h"

class DebugHooks {
public:
    virtual ~DebugHooks() = default;

    enum class State { Running, Paused, Error };

    virtual void OnPrint(std::string_view text) = 0;
    virtual void OnTrace(std::string_view text) = 0;               // events as they are queued
    virtual void OnMessage(int colour, std::string_view text) = 0; // 0 plain, 13 banners, 15 errors
    virtual void OnState(State state, const SourcePosition& position) = 0;

    virtual bool IsBreakpoint(std::string_view resourceId, int32_t offset) const = 0;
    virtual uint32_t BreakpointVersion() const = 0; // grows with every change of the breakpoints

    // Where a compiled script's variables live.
    struct VariableScope {
        int32_t from, to;
        std::string name;
        int32_t slot;
    };
    virtual void ClearVariableScopes(std::string_view resourceId) = 0;
    virtual void AddVariableScope(std::string_view resourceId, const VariableScope& scope) = 0;

    virtual void OnCreated(const OzrObject& object, const SourcePosition& position) = 0;
    virtual void OnUncaught(const SourcePosition& position) = 0; // the frames still stand
};
