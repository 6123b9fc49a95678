#pragma once

#include <cstddef>

namespace plat {

// How much of the machine's memory is in use; 0 when the system does not tell.
int MemoryLoadPercent();

// What programs can still get; the largest number when the system does not tell.
size_t AvailableMemoryBytes();

} // namespace plat
