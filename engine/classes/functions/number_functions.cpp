#include "engine/classes/functions/number_functions.h"

#include "engine/core/value/ozr_data.h"
#include "platform/base/system/clock.h"
#include "platform/base/text/number_text.h"
#include "platform/base/text/visible_digits.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <numeric>

double AbsoluteValue(double x) {
    return std::abs(x);
}

// 1.1 times 100 is a little more than 110, which must not count as more, and 19.99 times 100 not as less.
// Only close to a whole number or a half do the digits behind the 15th decide what a number is rounded to.
static double To15Digits(double x) {
    const bool hasDecimals = std::trunc(x) != x && std::abs(x) < 1e15;
    const double closest = std::nearbyint(2 * x) / 2;
    const bool isClose = std::abs(x - closest) <= std::abs(x) * 1e-14;
    return hasDecimals && isClose ? std::copysign(plat::VisibleDigits::Of(std::abs(x)).Number(), x) : x;
}

double IntegerPart(double x) {
    return std::trunc(To15Digits(x));
}

int SignOf(double x) {
    return (x > 0) - (x < 0);
}

double Round(double x, double decimals) {
    const double power = std::pow(10, decimals);
    return std::floor(To15Digits(x * power) + 0.5) / power;
}

double RoundUp(double x, double decimals) {
    const double power = std::pow(10, decimals);
    return std::ceil(To15Digits(x * power)) / power;
}

namespace {

std::string PlainText(double x) {
    OzrData value;
    value.SetNumber(x);
    return value.GetText();
}

// Cuts digits off the text, so that no binary fraction comes in between.
double CutDecimals(double x, int decimals) {
    std::string text = PlainText(x);
    const size_t point = std::min(text.find('.'), text.size());
    if (decimals < 0) {
        text.resize(point);
        for (size_t at = point; at-- > 0 && text[at] >= '0' && text[at] <= '9' && decimals < 0; decimals++)
            text[at] = '0';
    } else if (text.size() - point > static_cast<size_t>(decimals)) {
        text.resize(point + 1 + static_cast<size_t>(decimals));
    }
    return plat::ParseDouble(text);
}

} // namespace

double RoundDown(double x, double decimals) {
    if (x >= 0) return CutDecimals(x, plat::ToInt32(decimals));
    const double power = std::pow(10, decimals);
    return std::floor(To15Digits(x * power)) / power;
}

Checked<double> RoundToMultiple(double x, double multiple, int mode) {
    if (multiple == 0) return FuncErrors::WrongValue;
    const double times = To15Digits(x / multiple);
    return multiple * (mode == 0 ? std::floor(times + 0.5) : mode < 0 ? std::floor(times) : std::ceil(times));
}

// The minimal standard generator.
double NextRandom(uint32_t& state) {
    constexpr uint32_t modulus = 2147483647, multiplier = 16807, seedOffset = 31415926;
    if (state == 0) state = std::max((plat::TickCount() + seedOffset) % modulus, 1U);
    state = static_cast<uint32_t>(uint64_t(state) * multiplier % modulus);
    return state * (1.0 / modulus);
}

double Sum(const Numbers& values) {
    return std::accumulate(values.begin(), values.end(), 0.0);
}

double Average(const Numbers& values) {
    return values.empty() ? 0 : Sum(values) / static_cast<double>(values.size());
}

double Largest(const Numbers& values) {
    return std::accumulate(values.begin(), values.end(), std::numeric_limits<double>::lowest(),
                           [](double a, double b) { return std::max(a, b); });
}

double Smallest(const Numbers& values) {
    return std::accumulate(values.begin(), values.end(), std::numeric_limits<double>::max(),
                           [](double a, double b) { return std::min(a, b); });
}

namespace {

double SquaredDeviations(const Numbers& values) {
    const double mean = Average(values);
    return std::accumulate(values.begin(), values.end(), 0.0,
                           [&](double sum, double each) { return sum + (each - mean) * (each - mean); });
}

} // namespace

double Variance(const Numbers& values) {
    return values.empty() ? 0 : SquaredDeviations(values) / static_cast<double>(values.size());
}

double SampleVariance(const Numbers& values) {
    return values.size() <= 1 ? 0 : SquaredDeviations(values) / static_cast<double>(values.size() - 1);
}

double Deviation(const Numbers& values) {
    return std::sqrt(Variance(values));
}

double SampleDeviation(const Numbers& values) {
    return std::sqrt(SampleVariance(values));
}

int RankOf(double x, int order, const Numbers& values) {
    if (std::find(values.begin(), values.end(), x) == values.end()) return -1;
    return static_cast<int>(std::count_if(values.begin(), values.end(),
                                          [&](double each) { return order == 0 ? each > x : each < x; }));
}

double BitOr(int a, int b) {
    return static_cast<uint32_t>(a | b);
}

double BitAnd(int a, int b) {
    return static_cast<uint32_t>(a & b);
}

double BitXor(int a, int b) {
    return static_cast<uint32_t>(a ^ b);
}
