#include "platform/base/system/allocator.h"

#include <malloc.h>

namespace plat {

void KeepFreedMemory() {
#ifdef __GLIBC__
    constexpr int largestOfHeap = 32 << 20; // the most that the library allows
    mallopt(M_MMAP_THRESHOLD, largestOfHeap);
    mallopt(M_TRIM_THRESHOLD, 2 * largestOfHeap);
    mallopt(M_ARENA_MAX, 1); // for all threads: a heap of its own costs the one that runs scripts more
#endif
}

} // namespace plat
