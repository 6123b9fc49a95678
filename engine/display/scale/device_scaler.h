// Between the units of scripts and the pixels of the screen.
#pragma once

#include "platform/base/types.h"

#include <optional>

// Three factors, in ten thousandths. Halves round away from zero.
class DeviceScaler {
public:
    static constexpr int one = 10000;

    DeviceScaler() = default;
    DeviceScaler(int horizontal, int vertical, int font);
    bool operator==(const DeviceScaler&) const = default;

    static std::optional<int> FactorOf(double number); // none: it is not above 0

    int HorizontalFactor() const { return horizontal_; }
    int VerticalFactor() const { return vertical_; }
    int FontFactor() const { return font_; }
    DeviceScaler Times(const DeviceScaler& other) const;

    // The first factor is the horizontal one.
    int ScaleByFirstFactor(int units) const { return Scale(units, horizontal_); }
    int ScaleBySecondFactor(int units) const { return Scale(units, vertical_); }
    int ScaleByFontFactor(int units) const { return Scale(units, font_); }
    int UnscaleByFirstFactor(int pixels) const { return Unscale(pixels, horizontal_); }
    int UnscaleBySecondFactor(int pixels) const { return Unscale(pixels, vertical_); }

    plat::POINT ScalePoint(plat::POINT units) const;
    plat::POINT UnscalePoint(plat::POINT pixels) const;
    plat::LPARAM UnscalePackedPoint(plat::LPARAM pixels) const;
    // Edges are scaled, not sizes, so that neighbours still touch.
    plat::RECT ScaleRect(const plat::RECT& units) const;
    plat::RECT UnscaleRect(const plat::RECT& pixels) const;

private:
    static int Scale(int units, int factor);
    static int Unscale(int pixels, int factor);

    int horizontal_ = one, vertical_ = one, font_ = one;
};
