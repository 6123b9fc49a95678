#pragma once

#include <cstddef>
#include <cstdint>

namespace plat {

// How much of the machine's memory is in use; 0 when the system does not tell.
int MemoryLoadPercent();

// What programs can still get; the largest number when the system does not tell.
size_t AvailableMemoryBytes();

// For readers of text from elsewhere, of which little can become much. A system that runs out of memory first
// swaps and then ends the program, so this throws std::bad_alloc while it is still well.
class MemoryWatch {
public:
    void Grow() { // by some hundred bytes
        constexpr uint32_t interval = 4096;
        if (++steps_ % interval == 0) Check();
    }

private:
    static void Check();

    uint32_t steps_ = 0;
};

} // namespace plat
