#include "engine/core/value/ozr_fixed.h"

#include "engine/core/value/ozr_exception.h"
#include "platform/base/text/ascii.h"
#include "platform/base/text/number_text.h"

#include <cmath>

namespace {

__extension__ typedef __int128 Wide;

int64_t Wrapped(Wide value) {
    return static_cast<int64_t>(static_cast<uint64_t>(value));
}

using plat::IsDigit;

} // namespace

int64_t FixedFromInt(int32_t value) {
    return value * FixedOne;
}

int64_t FixedFromDouble(double value) {
    // 4.35 x 10000 is 43499.99999999999 in binary: that near to a whole number, it is meant.
    const double scaled = value * FixedOne;
    const double whole = std::round(scaled);
    const bool isWhole = std::abs(scaled - whole) <= std::abs(scaled) * 0x1p-51;
    return plat::ToInt64(isWhole ? whole : scaled);
}

int64_t ParseFixed(std::string_view text) {
    const bool isNegative = !text.empty() && text[0] == '-';
    size_t at = isNegative ? 1 : 0;
    uint64_t value = 0;
    for (; at < text.size() && IsDigit(text[at]); ++at)
        value = value * 10 + static_cast<uint64_t>(text[at] - '0');
    value *= FixedOne;
    if (at < text.size() && text[at] == '.') {
        uint64_t weight = FixedOne / 10;
        for (++at; at < text.size() && IsDigit(text[at]) && weight > 0; ++at, weight /= 10)
            value += static_cast<uint64_t>(text[at] - '0') * weight;
    }
    return static_cast<int64_t>(isNegative ? 0 - value : value);
}

double FixedToDouble(int64_t value) {
    return static_cast<double>(value) / FixedOne;
}

int32_t FixedToInt(int64_t value) {
    return static_cast<int32_t>(static_cast<uint32_t>(value / FixedOne));
}

int64_t FixedAdd(int64_t left, int64_t right) {
    return Wrapped(Wide(left) + right);
}

int64_t FixedSubtract(int64_t left, int64_t right) {
    return Wrapped(Wide(left) - right);
}

int64_t FixedMultiply(int64_t left, int64_t right) {
    return Wrapped(Wide(left) * right / FixedOne);
}

int64_t FixedDivide(int64_t left, int64_t right) {
    if (right == 0) throw OzrException("devide by zero");
    return Wrapped(Wide(left) * FixedOne / right);
}

int64_t FixedModulo(int64_t left, int64_t right) {
    if (right == 0) throw OzrException("devide by zero");
    return right == -1 ? 0 : left % right; // the lowest number cannot be divided by -1
}

int64_t FixedNegate(int64_t value) {
    return Wrapped(-Wide(value));
}
