#include "platform/base/system/allocator.h"

#include <malloc.h>

namespace plat {

void KeepFreedMemory() {
#ifdef __GLIBC__
    constexpr int largestOfHeap = 32 << 20; // the most that the library allows
    mallopt(M_MMAP_THRESHOLD, largestOfHeap);
    mallopt(M_TRIM_THRESHOLD, 2 * largestOfHeap);
#endif
}

} // namespace plat
