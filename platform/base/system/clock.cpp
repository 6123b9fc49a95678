#include "platform/base/system/clock.h"

#include <ctime>
#include <mutex>
#include <utility>

namespace plat {

namespace {

CalendarTime FromParts(const tm& parts) {
    return {parts.tm_year + 1900, parts.tm_mon + 1, parts.tm_mday, parts.tm_wday,
            parts.tm_hour,        parts.tm_min,     parts.tm_sec};
}

} // namespace

uint32_t TickCount() {
    timespec now;
    clock_gettime(CLOCK_BOOTTIME, &now);
    return static_cast<uint32_t>(static_cast<uint64_t>(now.tv_sec) * 1000 +
                                 static_cast<uint64_t>(now.tv_nsec) / 1000000);
}

int64_t UnixTime() {
    return time(nullptr);
}

double ThreadTime() {
    timespec now;
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &now);
    return static_cast<double>(now.tv_sec) + static_cast<double>(now.tv_nsec) / 1e9;
}

// It takes a look at a file, so once a second has to do. Nobody goes on before the first look is done.
void FollowTimeZone() {
    static std::mutex lock;
    static int64_t last = 0;
    const std::lock_guard guard(lock);
    if (const int64_t now = UnixTime(); std::exchange(last, now) != now) tzset();
}

CalendarTime ToLocalTime(int64_t unixTime) {
    const time_t time = unixTime;
    FollowTimeZone();
    tm parts{};
    localtime_r(&time, &parts);
    return FromParts(parts);
}

CalendarTime ToUtcTime(int64_t unixTime) {
    const time_t time = unixTime;
    tm parts{};
    gmtime_r(&time, &parts);
    return FromParts(parts);
}

} // namespace plat
