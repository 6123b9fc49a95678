// How much larger than at 96 dots per inch things are drawn, in Qt's units.
#pragma once

#include <QScreen>

inline double DensityOf(const QScreen& screen) {
    constexpr int usualDpi = 96;
    return double(qRound(screen.logicalDotsPerInchY())) / usualDpi;
}
