// Hooks that also hear where each script comes from, before it runs or fails to compile.
#pragma once

#include "engine/text/text_offsets.h"
#include "engine/vm/context/debug_hooks.h"

class SourceHooks : public DebugHooks {
public:
    static SourceHooks* Of(DebugHooks* hooks) { return dynamic_cast<SourceHooks*>(hooks); }

    virtual void OnFetched(const std::string& resourceId,
                           std::string_view breakpoints) = 0;                    // as its server sent them
    virtual void OnDecoded(const std::string& resourceId, TextOffsets text) = 0; // without its mark
};
