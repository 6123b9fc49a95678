// How much of the running thread's own stack is left: what calls itself on demand of a script must look.
#pragma once

#include <cstddef>

namespace plat {

size_t NativeStackLeft();

}
