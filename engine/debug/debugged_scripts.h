// What a debugger knows of each script, by its id. The engine counts narrow bytes, the designer UTF-16 units.
// For any thread.
#pragma once

#include "engine/lang/compiler_host.h"
#include "engine/text/text_offsets.h"

#include <atomic>
#include <map>
#include <mutex>
#include <set>

class DebuggedScripts {
public:
    void SetText(const std::string& id, TextOffsets text);
    int32_t ToDesigner(std::string_view id, int32_t offset) const;

    // Ranges are the designer's.
    void AddBreakpoint(const std::string& id, int32_t start, int32_t end);
    void RemoveBreakpointRange(const std::string& id, int32_t start, int32_t end);
    void AddBreakpointsFromText(const std::string& id, std::string_view text); // "3,7 12,20"
    bool HasBreakpoints() const { return breakpointCount_ > 0; }
    bool IsBreakpoint(std::string_view id, int32_t offset) const;

    void SetVariableScopes(const ScriptDebugInfo& script);
    std::vector<ScriptDebugInfo::Variable>
    VariablesAt(const SourcePosition& position) const; // of its own function

private:
    struct Script {
        std::optional<TextOffsets> text;
        std::set<std::pair<int32_t, int32_t>> breakpoints;
        std::vector<ScriptDebugInfo::Function> functions;

        int32_t ToDesigner(int32_t offset) const;
    };
    const Script* Find(std::string_view id) const;

    mutable std::mutex mutex_;
    std::map<std::string, Script, std::less<>> scripts_;
    std::atomic<size_t> breakpointCount_{0};
};
