// The one stack of the values of all frames. It never moves, so that frames and native methods may point into
// it.
#pragma once

#include "engine/core/value/ozr_data.h"

#include <memory>

class ValueStack {
public:
    static constexpr size_t Capacity = 1 << 18;

    // Untouched memory costs nothing, so an idle machine has a small one.
    ValueStack()
        : memory_(std::make_unique_for_overwrite<std::byte[]>((Capacity + Reserve) * sizeof(OzrData))) {}

    OzrData* Bottom() { return reinterpret_cast<OzrData*>(memory_.get()); }
    OzrData* Limit() { return Bottom() + Capacity; }
    static constexpr size_t Reserve = 64; // what one instruction may push unchecked

private:
    std::unique_ptr<std::byte[]> memory_;
};
