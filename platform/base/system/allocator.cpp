#include "platform/base/system/allocator.h"

#include <cstdint>
#include <cstdlib>
#include <malloc.h>
#include <sys/mman.h>

namespace plat {

#ifdef __GLIBC__
namespace {

// Beyond its first megabytes the heap comes from the system in large pages: a program that needs many small
// ones would spend much of its time waiting for them. The room is only kept free for it; it is no memory
// before something lies there.
void TakeLargePages() {
    constexpr size_t pageSize = 4096, inSmallPages = 8 << 20, room = 48 << 20, anyBlock = 1 << 20;
    mallopt(M_TOP_PAD, room);
    void* const block = std::malloc(anyBlock); // from now on there is that much room behind it
    if (!block) return;
    char* const heap = static_cast<char*>(block) + pageSize - reinterpret_cast<uintptr_t>(block) % pageSize;
    madvise(heap, inSmallPages, MADV_NOHUGEPAGE);
    madvise(heap + inSmallPages, room - inSmallPages, MADV_HUGEPAGE);
    std::free(block);
}

} // namespace
#endif

void KeepFreedMemory() {
#ifdef __GLIBC__
    constexpr int largestOfHeap = 32 << 20; // the most that the library allows
    mallopt(M_MMAP_THRESHOLD, largestOfHeap);
    mallopt(M_TRIM_THRESHOLD, 2 * largestOfHeap);
    mallopt(M_ARENA_MAX, 1); // for all threads: a heap of its own costs the one that runs scripts more
    TakeLargePages();
#endif
}

} // namespace plat
