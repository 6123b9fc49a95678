// The one reader and the one writer of numbers as text, free of the process locale.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace plat {

// Blanks, sign, digits, point, exponent; stops at the first other character and gives 0 when nothing fits.
// Whole numbers too long for 32 bits read like ToInt32 of their value.
double ParseDouble(std::string_view text, size_t* used = nullptr);
int32_t ParseInt(std::string_view text, size_t* used = nullptr);

// Fixed notation, halves rounded away from zero on the exact decimal value.
std::string FormatDecimal(double value, int decimals);

// How many decimals people see of a number: it has 15 digits.
int VisibleDecimals(double value);

// As people expect it who see 1.005 and want two decimals: 1.01, though the binary number is a little less.
std::string FormatRounded(double value, int decimals);

// "1.5e+001": the exponent has at least three digits. Rounded as people see it.
std::string FormatExponent(double value, int decimals);

// So many significant digits without trailing zeros; with an exponent for very small numbers and those of
// more digits. Rounded as people see it.
std::string FormatGeneral(double value, int digits);

// Truncates toward zero. ToInt32 keeps the low 32 bits, so 4294967295 is -1 (colours and flag words); what
// lies outside of 64 bits or is not a number gives 0.
int32_t ToInt32(double value);
int64_t ToInt64(double value);

} // namespace plat
