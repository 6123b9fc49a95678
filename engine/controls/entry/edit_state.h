// What a field shows: the rules of entry take one and give one back, and know no window.
#pragma once

#include "platform/base/types.h"

struct EditState {
    plat::Text text;
    int start = 0, end = 0; // of the selection; the same for a caret

    int Length() const { return static_cast<int>(text.size()); }
    bool HasSelection() const { return start < end; }
    plat::Text Selected() const { return HasSelection() ? text.substr(start, end - start) : plat::Text(); }
    bool operator==(const EditState&) const = default;
};
