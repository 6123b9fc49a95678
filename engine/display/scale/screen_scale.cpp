#include "engine/display/scale/screen_scale.h"

#include "engine/text/ignore_case.h"

#include <algorithm>
#include <charconv>

namespace {

constexpr int one = DeviceScaler::one, largest = 10 * one;

// None: the item has no number behind its letter.
std::optional<int> FactorOfItem(std::string_view item) {
    item.remove_prefix(std::min(item.find_first_not_of(" +", 1), item.size()));
    double number = 0;
    if (std::from_chars(item.data(), item.data() + item.size(), number).ec != std::errc()) return {};
    return number * one <= largest ? DeviceScaler::FactorOf(number).value_or(one) : one;
}

} // namespace

void ScreenScale::ReadSwitch(std::string_view value) {
    if (EqualsIgnoreCaseN(value, "auto", 4)) {
        fitsFirstForm = true;
        return;
    }
    int horizontal = chosen.HorizontalFactor(), vertical = chosen.VerticalFactor(),
        font = chosen.FontFactor();
    while (!value.empty()) {
        const std::string_view item = value.substr(0, value.find(','));
        value.remove_prefix(std::min(item.size() + 1, value.size()));
        const std::optional<int> factor = FactorOfItem(item);
        if (!factor) continue;
        if (item[0] == 'h' || item[0] == 'H') horizontal = *factor;
        if (item[0] == 'v' || item[0] == 'V') vertical = *factor;
        if (item[0] == 'f' || item[0] == 'F') font = *factor;
    }
    chosen = {horizontal, vertical, font};
}

void ScreenScale::Fit(plat::SIZE form, plat::SIZE view) {
    const auto factor = [this](int units, int pixels, int otherwise) {
        const int64_t wanted = units > 0 ? int64_t(pixels) * one / units * one / resolution : 0;
        return wanted >= 1 && wanted <= largest ? static_cast<int>(wanted) : otherwise;
    };
    const int horizontal = factor(form.cx, view.cx, chosen.HorizontalFactor());
    const int vertical = factor(form.cy, view.cy, chosen.VerticalFactor());
    const bool isScaled = horizontal != one || vertical != one;
    chosen = {horizontal, vertical, isScaled ? std::min(horizontal, vertical) : chosen.FontFactor()};
    fitsFirstForm = false;
}
