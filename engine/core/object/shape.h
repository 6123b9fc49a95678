// Objects of one shape give the same answers when they are asked for a name: what is remembered of one holds
// for all, however long, since no number comes twice.
#pragma once

#include <atomic>
#include <cstdint>

using Shape = uint64_t; // never 0

inline Shape NewShape() {
    static std::atomic<Shape> last{0};
    return last.fetch_add(1, std::memory_order_relaxed) + 1;
}
