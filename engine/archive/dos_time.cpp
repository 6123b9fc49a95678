#include "engine/archive/dos_time.h"

#include "platform/base/system/clock.h"

uint32_t DosDateTime(std::time_t time) {
    plat::FollowTimeZone();
    std::tm local{};
    localtime_r(&time, &local);
    if (local.tm_year < 80) return 0x00210000;
    if (local.tm_year > 207) return 0xFF9FBF7D;
    const int date = (local.tm_year - 80) << 9 | (local.tm_mon + 1) << 5 | local.tm_mday;
    const int clock = local.tm_hour << 11 | local.tm_min << 5 | local.tm_sec / 2;
    return static_cast<uint32_t>(date) << 16 | static_cast<uint32_t>(clock);
}
