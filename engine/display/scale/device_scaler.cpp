#include "engine/display/scale/device_scaler.h"

#include <algorithm>
#include <climits>

namespace {

// Beyond it the largest place would no longer fit into the numbers of windows.
constexpr int largestFactor = 100 * DeviceScaler::one;

int Limited(int64_t factor) {
    return static_cast<int>(std::clamp<int64_t>(factor, 1, largestFactor));
}

int Rounded(int64_t value, int divisor) {
    constexpr int half = DeviceScaler::one / 2, farthest = INT_MAX / 4;
    const int64_t result = (value + (value < 0 ? -half : half)) / divisor;
    return static_cast<int>(std::clamp<int64_t>(result, -farthest, farthest));
}

} // namespace

DeviceScaler::DeviceScaler(int horizontal, int vertical, int font)
    : horizontal_(Limited(horizontal)), vertical_(Limited(vertical)), font_(Limited(font)) {}

std::optional<int> DeviceScaler::FactorOf(double number) {
    if (!(number * one >= 1)) return {};
    return static_cast<int>(std::min<double>(number * one, largestFactor));
}

DeviceScaler DeviceScaler::Times(const DeviceScaler& other) const {
    const auto product = [](int64_t left, int right) { return Limited(left * right / one); };
    return {product(horizontal_, other.horizontal_), product(vertical_, other.vertical_),
            product(font_, other.font_)};
}

int DeviceScaler::Scale(int units, int factor) {
    return Rounded(int64_t(units) * factor, one);
}

int DeviceScaler::Unscale(int pixels, int factor) {
    return Rounded(int64_t(pixels) * one, factor);
}

plat::POINT DeviceScaler::ScalePoint(plat::POINT units) const {
    return {ScaleByFirstFactor(units.x), ScaleBySecondFactor(units.y)};
}

plat::POINT DeviceScaler::UnscalePoint(plat::POINT pixels) const {
    return {UnscaleByFirstFactor(pixels.x), UnscaleBySecondFactor(pixels.y)};
}

plat::LPARAM DeviceScaler::UnscalePackedPoint(plat::LPARAM pixels) const {
    const plat::POINT units = UnscalePoint({plat::GetX(pixels), plat::GetY(pixels)});
    return plat::MAKELPARAM(units.x, units.y);
}

plat::RECT DeviceScaler::ScaleRect(const plat::RECT& units) const {
    return {ScaleByFirstFactor(units.left), ScaleBySecondFactor(units.top), ScaleByFirstFactor(units.right),
            ScaleBySecondFactor(units.bottom)};
}

plat::RECT DeviceScaler::UnscaleRect(const plat::RECT& pixels) const {
    return {UnscaleByFirstFactor(pixels.left), UnscaleBySecondFactor(pixels.top),
            UnscaleByFirstFactor(pixels.right), UnscaleBySecondFactor(pixels.bottom)};
}
