// The bars that a device shows beside an application, and the room that hidden ones leave to it.
#pragma once

#include <bit>
#include <cstdint>

enum class OsType { WindowsCE, WindowsMobile, Android };

namespace DeviceBar {
constexpr int command = 1, status = 2, task = 4, input = 8, title = 16;
}

// What a device of this type can do under the runtime of this code.
constexpr int AvailableBars(OsType osType, uint16_t code) {
    constexpr uint16_t firstWithAllBars = 0x310, firstAndroidWithBars = 0x8101;
    constexpr int oldBars = DeviceBar::command | DeviceBar::status;
    if (osType == OsType::WindowsCE) return oldBars;
    if (osType == OsType::Android)
        return code >= firstAndroidWithBars ? DeviceBar::status | DeviceBar::title : 0;
    return code >= firstWithAllBars ? oldBars | DeviceBar::task | DeviceBar::input : DeviceBar::status;
}

constexpr int RoomOfHiddenBars(OsType osType, uint16_t code, int shownBars, int barHeight) {
    constexpr int statusHeight = 19;
    unsigned hidden = static_cast<unsigned>(AvailableBars(osType, code) & ~shownBars);
    if (osType == OsType::Android) return std::popcount(hidden) * barHeight;
    if (osType == OsType::WindowsMobile) hidden &= ~unsigned{DeviceBar::command};
    const bool hidesStatus = hidden & DeviceBar::status;
    return (std::popcount(hidden) - hidesStatus) * barHeight + hidesStatus * statusHeight;
}
