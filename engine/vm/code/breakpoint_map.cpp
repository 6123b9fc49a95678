#include "engine/vm/code/breakpoint_map.h"

#include <algorithm>

bool BreakpointMap::Seek(const DebugHooks& hooks, const OzrCallFrame& frame) {
    const std::vector<CodeStream::Mark>& marks = frame.stream->marks;
    const auto [known, isNew] = codes_.try_emplace(frame.prepared->Identity());
    std::vector<bool>& bits = known->second;
    if (isNew && frame.HasResourceId()) {
        for (const CodeStream::Mark& mark : marks)
            bits.push_back(hooks.IsBreakpoint(frame.ResourceId(), mark.offset));
        if (std::ranges::count(bits, true) == 0) bits.clear();
    }
    if (bits.empty()) {
        withoutAny_[known->first % withoutAny_.size()] = known->first;
        return false;
    }
    const auto behind =
        std::upper_bound(marks.begin(), marks.end(), frame.stream->IndexOf(frame.next[-1]),
                         [](size_t index, const CodeStream::Mark& mark) { return index < mark.instruction; });
    return behind != marks.begin() && bits[static_cast<size_t>(behind - marks.begin() - 1)];
}
