#include "engine/core/value/ozr_date.h"

#include "platform/base/system/clock.h"

#include <algorithm>
#include <chrono>
#include <cmath>
#include <ctime>

namespace {

namespace chr = std::chrono;

constexpr int SecondsPerDay = 86400;
constexpr chr::sys_days DayZero = chr::year(1899) / 12 / 31;
constexpr chr::sys_days LastDay = chr::year(9999) / 12 / 31;

double SerialOf(int64_t seconds) {
    const int64_t days = seconds / SecondsPerDay;
    return static_cast<double>(days) + static_cast<double>(seconds % SecondsPerDay) / SecondsPerDay;
}

int64_t SecondsOf(double serial) {
    return std::llround(serial * SecondsPerDay);
}

bool HasCalendarDay(double serial) {
    return serial >= 1 && serial < (LastDay - DayZero).count() + 1;
}

} // namespace

double MakeDateSerial(int year, int month, int day, int hour, int minute, int second) {
    constexpr int MonthLengths[] = {31, 29, 31, 30, 31, 30, 31, 31, 30, 31, 30, 31};
    const auto isWithin = [](int value, int low, int high) { return value >= low && value <= high; };
    if (!isWithin(year, 1900, 2099) || !isWithin(month, 1, 12) ||
        !isWithin(day, 1, MonthLengths[month - 1]) || !isWithin(hour, 0, 23) || !isWithin(minute, 0, 59) ||
        !isWithin(second, 0, 59))
        return 0;
    const chr::sys_days firstOfMonth = chr::year(year) / month / 1;
    const int64_t days = (firstOfMonth - DayZero).count() + day - 1;
    const int time = hour * 3600 + minute * 60 + second;
    return SerialOf(days * SecondsPerDay + time);
}

double MomentOf(double serial) {
    constexpr double hair = 0.01 / SecondsPerDay; // a month of slots of 5 minutes misses by less
    const double midnight = std::ceil(serial);
    return midnight - serial < hair ? midnight : serial;
}

OzrDateParts SplitDateSerial(double serial) {
    OzrDateParts parts;
    if (!std::isfinite(serial)) return parts;
    double wholeDays = std::floor(serial);
    int seconds = static_cast<int>(std::floor((serial - wholeDays) * SecondsPerDay + 0.5));
    if (seconds == SecondsPerDay) {
        seconds = 0;
        wholeDays++;
    }
    if (HasCalendarDay(wholeDays)) {
        const auto days = chr::days(static_cast<int>(wholeDays));
        const chr::year_month_day date(DayZero + days);
        parts.year = int(date.year());
        parts.month = static_cast<int>(unsigned(date.month()));
        parts.day = static_cast<int>(unsigned(date.day()));
        parts.weekday = (days.count() - 1) % 7;
    }
    parts.hour = seconds / 3600;
    parts.minute = seconds % 3600 / 60;
    parts.second = seconds % 60;
    return parts;
}

bool SplitDateSerialWithEra(const OzrLocale& locale, double serial, OzrDateParts& parts) {
    parts = SplitDateSerial(serial);
    const OzrEraEntry* era = FindEraForDate(locale, parts.year, parts.month, parts.day);
    if (!era) return false;
    parts.eraSymbol = era->symbol.empty() ? 0 : static_cast<unsigned char>(era->symbol[0]);
    parts.eraYear = parts.year - era->startYear + 1;
    return true;
}

double CurrentDateSerial() {
    const plat::CalendarTime now = plat::ToLocalTime(plat::UnixTime());
    return MakeDateSerial(now.year, now.month, now.day, now.hour, now.minute,
                          std::min(now.second, 59)); // 60 is a leap second
}

namespace {

constexpr int64_t SecondsBefore1970 =
    (chr::sys_days(chr::year(1970) / 1 / 1) - DayZero).count() * SecondsPerDay;

// A time of day without a date goes by standard time.
int StandardSecondsWest() {
    tzset();
    return static_cast<int>(timezone);
}

} // namespace

int SecondsWestOfUtc(double localSerial) {
    if (!HasCalendarDay(localSerial)) return StandardSecondsWest();
    const std::time_t asUniversal = SecondsOf(localSerial) - SecondsBefore1970;
    std::tm local{};
    gmtime_r(&asUniversal, &local);
    local.tm_isdst = -1; // to be found out
    return static_cast<int>(std::mktime(&local) - asUniversal);
}

// Both go by whole seconds, so that midnight does not end up just before itself.
double UniversalFromLocal(double serial) {
    return serial == 0 ? 0 : SerialOf(SecondsOf(serial) + SecondsWestOfUtc(serial));
}

double LocalFromUniversal(double serial) {
    if (!HasCalendarDay(serial)) return serial == 0 ? 0 : SerialOf(SecondsOf(serial) - StandardSecondsWest());
    const std::time_t universal = SecondsOf(serial) - SecondsBefore1970;
    plat::FollowTimeZone();
    std::tm local{};
    localtime_r(&universal, &local);
    return SerialOf(SecondsOf(serial) + local.tm_gmtoff);
}
