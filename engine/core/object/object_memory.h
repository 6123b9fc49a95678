// The memory of script objects and of their fields: that of dead ones is kept for the next of the same size,
// by thread.
#pragma once

#include <cstddef>

namespace ObjectMemory {

void* Take(size_t size);
void Give(void* memory, size_t size);

// For containers that come and go with objects.
template <class T>
struct Allocator {
    using value_type = T;

    Allocator() = default;
    template <class Other>
    Allocator(const Allocator<Other>&) {}

    T* allocate(size_t count) { return static_cast<T*>(Take(count * sizeof(T))); }
    void deallocate(T* memory, size_t count) { Give(memory, count * sizeof(T)); }
    bool operator==(const Allocator&) const { return true; }
};

}
