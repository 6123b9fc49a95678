// What a debugger wants to hear of a context. Null by default: without one it costs a null test where
// something rare happens. Called on the machine's thread unless it says otherwise.
#pragma once

#include "engine/core/object/context_services.h"
#include "engine/lang/compiler_host.h"

class TextOffsets;

class DebugHooks {
public:
    virtual ~DebugHooks() = default;

    enum class State { Running, Paused, Error };

    virtual void OnPrint(std::string_view text) = 0;
    virtual void OnTrace(std::string_view text) = 0;               // events as they are queued, on any thread
    virtual void OnMessage(int colour, std::string_view text) = 0; // 0 plain, 13 banners, 15 errors
    virtual void OnState(State state, const SourcePosition& position) = 0;

    // Whoever changes the breakpoints tells OzrVm::BreakpointsChanged afterwards. Asked on the machine's
    // thread.
    virtual bool HasBreakpoints() const = 0;
    virtual bool IsBreakpoint(std::string_view resourceId, int32_t offset) const = 0;

    // Before a script runs, or fails to compile: the breakpoints that its server sent with it, and its text
    // without a byte order mark.
    virtual void OnFetched(const std::string& /*resourceId*/, std::string_view /*breakpoints*/) {}
    virtual void OnDecoded(const std::string& /*resourceId*/, TextOffsets&&) {}

    virtual void OnCompiled(const ScriptDebugInfo& script) = 0; // in place of what it knew of this script
    virtual void OnProfile(const class OzrProfiler&) {} // at the context's end, on the thread that ends it
    virtual void OnCreated(const OzrObject& object, const SourcePosition& position) = 0;
    // A child that the class body declares there, and that nobody had looked at before.
    virtual void OnUnfolded(const OzrObject& /*child*/, const SourcePosition& /*declaredAt*/) {}
    virtual SourcePosition CreatedAt(const OzrObject&) const { return {}; } // as the calls before have told
};
