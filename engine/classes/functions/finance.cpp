#include "engine/classes/functions/finance.h"

#include <cmath>
#include <cstdint>

namespace {

// 0 for negative exponents.
double IntegerPower(double x, int64_t exponent) {
    double power = exponent < 0 ? 0 : 1;
    for (; exponent > 0; exponent /= 2, x *= x)
        if (exponent % 2) power *= x;
    return power;
}

double DiscountedSum(double rate, const std::vector<double>& flows) {
    double sum = 0, growth = 1;
    for (const double flow : flows) sum += flow / (growth *= 1 + rate);
    return sum;
}

} // namespace

Amount PeriodsToGrow(double rate, double futureValue, double presentValue) {
    if (rate < -1 || futureValue < 0 || presentValue < 0) return {};
    const double growth = std::log(1 + rate);
    if (growth == 0) return {};
    return (std::log(futureValue) - std::log(presentValue)) / growth;
}

Amount RateToGrow(double futureValue, double presentValue, double periods) {
    if (presentValue == 0 || periods == 0 || futureValue / presentValue < 0) return {};
    return std::pow(futureValue / presentValue, 1 / periods) - 1;
}

Amount StraightLineDepreciation(double cost, double salvage, double life) {
    if (life == 0) return {};
    return (cost - salvage) / life;
}

Amount SumOfYearsDepreciation(double cost, double salvage, double life, int period) {
    const double years = life * (life + 1) / 2;
    if (period == 0 || period > life || years == 0) return {};
    return (life - period + 1) * (cost - salvage) / years;
}

Amount DecliningDepreciation(double cost, double salvage, double life, int period) {
    if (period == 0 || period > life || cost == 0 || life == 0 || salvage / cost < 0) return {};
    const double kept = std::pow(salvage / cost, 1 / life);
    return IntegerPower(kept, int64_t(period) - 1) * (1 - kept) * cost;
}

// Goes on below the salvage value.
Amount DoubleDecliningDepreciation(double cost, double, double life, int period) {
    if (life < 2) return {};
    return IntegerPower((life - 2) / life, int64_t(period) - 1) * cost * 2 / life;
}

Amount FutureValue(double payment, double rate, double periods, int due) {
    if (rate == 0 || rate < -1) return {};
    const double value = (std::pow(1 + rate, periods) - 1) * payment / rate;
    return due == 1 ? value * (1 + rate) : value;
}

Amount PresentValue(double payment, double rate, double periods, int due) {
    if (rate == 0 || 1 + rate <= 0) return {};
    const double value = (1 - std::pow(1 / (1 + rate), periods)) * payment / rate;
    return due == 1 ? value * (1 + rate) : value;
}

Amount Payment(double principal, double rate, double periods, int due) {
    const double growth = std::pow(1 + rate, periods);
    if (rate < -1 || growth == 1 || (due != 0 && 1 + rate == 0)) return {};
    const double payment = (rate + rate / (growth - 1)) * principal;
    return due != 0 ? payment / (1 + rate) : payment;
}

Amount PeriodsToSave(double payment, double rate, double futureValue, int due) {
    if (rate <= -1 || payment == 0 || rate == 0) return {};
    const double saved = due != 0 ? futureValue / (1 + rate) : futureValue;
    const double growth = 1 + rate * saved / payment;
    if (growth < 0) return {};
    return std::log(growth) / std::log(1 + rate);
}

Amount InterestOfEqualParts(double principal, double rate, double periods, double period) {
    if (periods == 0) return {};
    return (periods - period) * principal / periods * rate;
}

Amount InterestOfEqualPayments(double principal, double rate, double periods, double period) {
    const double growth = std::pow(1 + rate, periods), rest = std::pow(1 + rate, periods - period + 1);
    if (rate < -1 || rest == 0 || growth == 1) return {};
    return (rate + rate / (growth - 1)) * (rest - 1) * principal / rest;
}

Amount NetPresentValue(double rate, const std::vector<double>& flows) {
    if (rate == -1) return {};
    return DiscountedSum(rate, flows);
}

Amount InternalRate(double guess, const std::vector<double>& flows) {
    constexpr int steps = 32;
    constexpr double precision = 1e-7;
    if (guess == -1) return {};
    double rate = guess, previous = guess, low = 0, high = 1;
    for (int i = 0; i < steps; i++) {
        const double value = DiscountedSum(rate, flows);
        if (value < 0 && high > rate) high = rate;
        if (value > 0 && low < rate) low = rate;
        previous = rate;
        rate = (low + high) / 2;
    }
    if (std::abs(previous - rate) < precision) return rate;
    return {};
}
