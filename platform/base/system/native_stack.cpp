#include "platform/base/system/native_stack.h"

#include <cstdint>
#include <pthread.h>

namespace plat {

namespace {

// The lowest address of the running thread's stack.
uintptr_t StackEnd() {
    pthread_attr_t attributes;
    void* lowest = nullptr;
    size_t size = 0;
    if (pthread_getattr_np(pthread_self(), &attributes) != 0) return 0;
    pthread_attr_getstack(&attributes, &lowest, &size);
    pthread_attr_destroy(&attributes);
    return reinterpret_cast<uintptr_t>(lowest);
}

}

size_t NativeStackLeft() {
    thread_local const uintptr_t end = StackEnd();
    const auto here = reinterpret_cast<uintptr_t>(__builtin_frame_address(0));
    return here > end ? here - end : 0;
}

}
