// Ends the program when a call has no body yet.
#pragma once

#include <cstdio>
#include <cstdlib>

namespace plat {

[[noreturn]] inline void Unbuilt(const char* name) {
    std::fprintf(stderr, "platform/ui: %s has no body\n", name);
    std::abort();
}

} // namespace plat
