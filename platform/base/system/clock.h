// The machine's clocks.
#pragma once

#include <cstdint>

namespace plat {

// Milliseconds since the machine started; begins anew at 0 after 49 days, so only differences count.
uint32_t TickCount();

// Seconds since 1970-01-01 00:00 UTC.
int64_t UnixTime();

// For how many seconds the calling thread has worked. Other work on the machine does not change it.
double ThreadTime();

struct CalendarTime {
    int year = 0, month = 0, day = 0; // month and day from 1
    int weekday = 0;                  // Sunday is 0
    int hour = 0, minute = 0, second = 0;
};

CalendarTime ToLocalTime(int64_t unixTime);

// The machine can get another time zone while the program runs. Before localtime_r, which does not look.
void FollowTimeZone();

CalendarTime ToUtcTime(int64_t unixTime);

} // namespace plat
