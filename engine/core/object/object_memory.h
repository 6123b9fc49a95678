// The memory of plain objects, by far the most frequent ones: that of dead ones is kept for the next, by
// thread.
#pragma once

#include <cstddef>

namespace ObjectMemory {

void* Take(size_t size);
void Give(void* memory, size_t size);

}
