#include "engine/vm/code/breakpoint_map.h"

#include <algorithm>

const std::vector<bool>& BreakpointMap::Seek(const DebugHooks& hooks, const PreparedCode& code,
                                             std::string_view resourceId) {
    const auto [known, isNew] = codes_.try_emplace(code.Identity());
    std::vector<bool>& bits = known->second;
    if (isNew && !resourceId.empty()) {
        for (const CodeStream::Mark& mark : code.Normal().marks)
            bits.push_back(hooks.IsBreakpoint(resourceId, mark.offset));
        if (std::ranges::count(bits, true) == 0) bits.clear();
    }
    if (bits.empty()) withoutAny_[known->first % withoutAny_.size()] = known->first;
    return bits;
}

bool BreakpointMap::HasAny(const DebugHooks& hooks, const PreparedCode& code) {
    return !KnowsNone(code) && !Seek(hooks, code, code.head.resourceId.value_or("")).empty();
}

bool BreakpointMap::IsAtOne(const DebugHooks& hooks, const OzrCallFrame& frame) {
    const std::vector<bool>& bits = Seek(hooks, *frame.prepared, frame.ResourceId());
    if (bits.empty()) return false;
    const std::vector<CodeStream::Mark>& marks = frame.stream->marks;
    const auto behind =
        std::upper_bound(marks.begin(), marks.end(), frame.stream->IndexOf(frame.next[-1]),
                         [](size_t index, const CodeStream::Mark& mark) { return index < mark.instruction; });
    return behind != marks.begin() && bits[static_cast<size_t>(behind - marks.begin() - 1)];
}
