// The 15 digits that people see of a number, without a text.
#pragma once

#include <cstdint>

namespace plat {

// A whole number times a power of ten.
struct VisibleDigits {
    static VisibleDigits Of(double number); // a finite one from 0 on
    double Number() const;

    int64_t digits = 0;
    int exponent = 0;
};

} // namespace plat
