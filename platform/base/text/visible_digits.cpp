#include "platform/base/text/visible_digits.h"

#include "platform/base/text/number_text.h"

#include <array>
#include <cmath>

namespace plat {
namespace {

constexpr int visibleCount = 15;

// Up to the 22nd, ten to the same power is exact as a double.
constexpr auto powersOfFive = [] {
    std::array<uint64_t, 23> powers{1};
    for (size_t i = 1; i < powers.size(); i++) powers[i] = powers[i - 1] * 5;
    return powers;
}();
constexpr int mostPlaces = powersOfFive.size() - 1;

// The number is a whole one times a power of two, and a power of ten is one of five and one of two: so the
// digits stand in front of the last bits of a product.
VisibleDigits ReadBits(double number) {
    __extension__ using Product = unsigned __int128;
    constexpr int mantissaBits = 53;
    constexpr double digitsOfBit = 0.30103;
    constexpr int64_t tooMany = 1'000'000'000'000'000;
    int size = 0; // in bits in front of the point
    const auto mantissa = static_cast<uint64_t>(std::ldexp(std::frexp(number, &size), mantissaBits));
    const auto cut = [&](int places) { // with one more bit, which tells how to round
        const int bitsBehind = mantissaBits - size - places - 1;
        return static_cast<int64_t>(Product(mantissa) * powersOfFive[places] >> bitsBehind);
    };
    int places = visibleCount - 1 - static_cast<int>(std::floor((size - 1) * digitsOfBit)); // or one less
    if (cut(places) >= 2 * tooMany) places--;
    const int64_t digits = (cut(places) + 1) / 2;
    return digits == tooMany ? VisibleDigits{digits / 10, 1 - places} : VisibleDigits{digits, -places};
}

VisibleDigits ReadText(double number) {
    constexpr int places = visibleCount - 1;
    const std::string text = FormatExponent(number, places); // "1.23450000000000e+001"
    return {ToInt64(ParseDouble(text.substr(0, 1) + text.substr(2, places))),
            ParseInt(text.substr(places + 3)) - places};
}

} // namespace

VisibleDigits VisibleDigits::Of(double number) {
    if (number == 0) return {};
    return number >= 1e-7 && number < 1e15 ? ReadBits(number) : ReadText(number);
}

double VisibleDigits::Number() const {
    if (exponent > 0 || exponent < -mostPlaces)
        return ParseDouble(std::to_string(digits) + "e" + std::to_string(exponent));
    return static_cast<double>(digits) / std::ldexp(static_cast<double>(powersOfFive[-exponent]), -exponent);
}

} // namespace plat
