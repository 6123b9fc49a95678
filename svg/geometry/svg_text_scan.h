// Reading the texts of attributes. They are narrow texts, and what cannot be read counts as 0.
#pragma once

#include "platform/base/text/number_text.h"

#include <array>
#include <vector>

namespace svg {

// Without the bytes up to that one at both ends.
std::string_view Trimmed(std::string_view text, unsigned char highest = ' ');

// The pieces between runs of separators.
std::vector<std::string_view> Split(std::string_view text, std::string_view separators);

// Up to the first one that is missing.
template <size_t count>
std::array<double, count> ScanNumbers(std::string_view text) {
    std::array<double, count> numbers{};
    for (double& number : numbers) {
        size_t used = 0;
        number = plat::ParseDouble(text, &used);
        if (used == 0) break;
        text.remove_prefix(used);
    }
    return numbers;
}

// A number, or a percentage as its hundredth.
double ParseFraction(std::string_view text, double ifNone);

} // namespace svg
