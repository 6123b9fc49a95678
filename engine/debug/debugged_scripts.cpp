#include "engine/debug/debugged_scripts.h"

#include "engine/text/ignore_case.h"

#include <algorithm>
#include <charconv>

namespace {

using Variable = ScriptDebugInfo::Variable;

// The innermost function or class around the position; else the script itself. The statement that defines one
// belongs to the code around it, and has its position behind its first word.
const ScriptDebugInfo::Function& CodeAt(int32_t offset,
                                        const std::vector<ScriptDebugInfo::Function>& functions) {
    constexpr auto keyword = static_cast<int32_t>(std::string_view("function").size());
    for (const auto& each : functions)
        if (each.from + keyword < offset && offset <= each.to) return each;
    return functions.back();
}

bool IsNamedAt(int32_t offset, const Variable& variable) {
    const bool isCompilers = variable.name.starts_with('@');
    return !isCompilers && variable.from < offset && offset <= variable.to;
}

bool TakeNumber(std::string_view& text, int32_t& number) {
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    text.remove_prefix(static_cast<size_t>(end - text.data()));
    return error == std::errc() && number >= 0;
}

bool Take(std::string_view& text, char separator) {
    return text.starts_with(separator) && (text.remove_prefix(1), true);
}

} // namespace

int32_t DebuggedScripts::Script::ToDesigner(int32_t offset) const {
    return text && offset > 0 ? static_cast<int32_t>(text->AtNarrow(static_cast<size_t>(offset)).wide)
                              : offset;
}

const DebuggedScripts::Script* DebuggedScripts::Find(std::string_view id) const {
    const auto found = scripts_.find(id);
    return found == scripts_.end() ? nullptr : &found->second;
}

void DebuggedScripts::SetText(const std::string& id, TextOffsets text) {
    const std::lock_guard guard(mutex_);
    scripts_[id].text = std::move(text);
}

int32_t DebuggedScripts::ToDesigner(std::string_view id, int32_t offset) const {
    const std::lock_guard guard(mutex_);
    const Script* script = Find(id);
    return script ? script->ToDesigner(offset) : offset;
}

void DebuggedScripts::AddBreakpoint(const std::string& id, int32_t start, int32_t end) {
    const std::lock_guard guard(mutex_);
    breakpointCount_ += scripts_[id].breakpoints.emplace(start, end).second;
}

void DebuggedScripts::RemoveBreakpointRange(const std::string& id, int32_t start, int32_t end) {
    const std::lock_guard guard(mutex_);
    breakpointCount_ -= scripts_[id].breakpoints.erase({start, end});
}

void DebuggedScripts::AddBreakpointsFromText(const std::string& id, std::string_view text) {
    int32_t start = 0, end = 0;
    while (TakeNumber(text, start) && Take(text, ',') && TakeNumber(text, end)) {
        if (end >= start && end != 0) AddBreakpoint(id, start, end);
        if (!Take(text, ' ')) break;
    }
}

bool DebuggedScripts::IsBreakpoint(std::string_view id, int32_t offset) const {
    const std::lock_guard guard(mutex_);
    const Script* script = Find(id);
    if (!script || script->breakpoints.empty()) return false;
    const int32_t position = script->ToDesigner(offset);
    return std::ranges::any_of(
        script->breakpoints, [&](auto range) { return range.first <= position && position <= range.second; });
}

void DebuggedScripts::SetVariableScopes(const ScriptDebugInfo& script) {
    if (script.resourceId.empty()) return;
    const std::lock_guard guard(mutex_);
    scripts_[script.resourceId].functions = script.functions;
}

std::vector<Variable> DebuggedScripts::VariablesAt(const SourcePosition& position) const {
    const std::lock_guard guard(mutex_);
    const Script* script = Find(position.resourceId);
    if (!script || script->functions.empty()) return {};
    std::vector<Variable> kept;
    for (const Variable& variable : CodeAt(position.offset, script->functions).variables) {
        if (!IsNamedAt(position.offset, variable)) continue;
        const auto namesake = std::ranges::find_if(
            kept, [&](const Variable& each) { return EqualsIgnoreCase(each.name, variable.name); });
        if (namesake == kept.end())
            kept.push_back(variable);
        else if (namesake->from < variable.from)
            *namesake = variable;
    }
    return kept;
}
