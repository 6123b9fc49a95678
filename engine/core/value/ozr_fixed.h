// Fixed-point numbers: 64 bits that hold the value x 10000. Results beyond that wrap around.
#pragma once

#include <cstdint>
#include <string_view>

constexpr int64_t FixedOne = 10000;

int64_t FixedFromInt(int32_t value);
int64_t FixedFromDouble(double value); // further decimals are cut
int64_t ParseFixed(std::string_view text);
double FixedToDouble(int64_t value);
int32_t FixedToInt(int64_t value); // truncated toward zero
int64_t FixedAdd(int64_t left, int64_t right);
int64_t FixedSubtract(int64_t left, int64_t right);
int64_t FixedMultiply(int64_t left, int64_t right);
int64_t FixedDivide(int64_t left, int64_t right); // both throw OzrException for the divisor 0
int64_t FixedModulo(int64_t left, int64_t right); // has the sign of the left one
int64_t FixedNegate(int64_t value);
