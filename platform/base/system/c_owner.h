// Owns what a C library has made, and lets it go by the library's own function.
#pragma once

#include <memory>

namespace plat {

template <auto release>
struct Releaser {
    template <class T>
    void operator()(T* object) const {
        release(object);
    }
};

template <class T, auto release>
using COwner = std::unique_ptr<T, Releaser<release>>;

} // namespace plat
