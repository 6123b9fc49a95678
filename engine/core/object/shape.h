// Objects of one shape give the same answers when they are asked for a name: what is remembered of one holds
// for all, however long, since no number comes twice.
#pragma once

#include <atomic>
#include <cstdint>

using Shape = uint64_t; // never 0

// While it stays the same, no class has come, and no object whose names were sought around it has got another
// parent or name, or died.
inline std::atomic<Shape> lastShape{0};

inline Shape NewShape() {
    return lastShape.fetch_add(1, std::memory_order_release) + 1;
}
