#include "engine/classes/functions/date_functions.h"

#include "engine/core/value/ozr_date.h"
#include "platform/base/system/clock.h"

#include <cmath>
#include <utility>

namespace {

using Parts = OzrDateParts;

std::pair<int, int> DayOfYear(const Parts& date) {
    return {date.month, date.day};
}

int WholeYears(const Parts& start, const Parts& end) {
    const int years = end.year - start.year;
    if (years > 0 && DayOfYear(end) < DayOfYear(start)) return years - 1;
    if (years < 0 && DayOfYear(start) < DayOfYear(end)) return years + 1;
    return years;
}

int WholeMonths(const Parts& start, const Parts& end) {
    const int months = (end.year - start.year) * 12 + end.month - start.month;
    if (months > 0 && end.day < start.day) return months - 1;
    if (months < 0 && start.day < end.day) return months + 1;
    return months;
}

int DaysBetween(double start, double end) {
    constexpr double halfSecond = 0.5 / 86400; // what rounds to midnight is the next day, as for DAY
    return static_cast<int>(std::floor(end + halfSecond)) - static_cast<int>(std::floor(start + halfSecond));
}

// The last day of the month in place of one that the month lacks.
double SerialInMonth(int year, int month, int day) {
    double serial = 0;
    while (serial == 0 && day >= 1) serial = MakeDateSerial(year, month, day--);
    return serial;
}

// The start's day in the end's month, or in the one before or behind it so that no whole month lies between.
double MonthlyAnniversary(const Parts& start, const Parts& end) {
    const int distance = (end.year - start.year) * 12 + end.month - start.month;
    int month = end.year * 12 + end.month - 1;
    if (distance > 0 && end.day < start.day) month--;
    if (distance < 0 && start.day < end.day) month++;
    return SerialInMonth(month / 12, month % 12 + 1, start.day);
}

double YearlyAnniversary(const Parts& start, const Parts& end) {
    return SerialInMonth(start.year + WholeYears(start, end), start.month, start.day);
}

} // namespace

Checked<int> DateDifference(DateSerial start, DateSerial end, std::string_view unit) {
    const Parts first = SplitDateSerial(start.days), last = SplitDateSerial(end.days);
    if (first.year == 0 || last.year == 0) return FuncErrors::NoDate;
    if (unit == "y") return WholeYears(first, last);
    if (unit == "m") return WholeMonths(first, last);
    if (unit == "d") return DaysBetween(start.days, end.days);
    if (unit == "md") return DaysBetween(MonthlyAnniversary(first, last), end.days);
    if (unit == "ym") return WholeMonths(first, last) % 12;
    if (unit == "yd") return DaysBetween(YearlyAnniversary(first, last), end.days);
    return FuncErrors::WrongValue;
}

OzrData DateOfValue(const OzrLocale* locale, const OzrData& value) {
    OzrData date;
    switch (value.Type()) {
    case OzrDataType::Integer: date.SetDateSerial(value.Integer()); break;
    case OzrDataType::Number:
    case OzrDataType::Date: date.SetDateSerial(value.Number()); break;
    default: date.SetDateFromText(locale, value.GetText());
    }
    return date;
}

std::string EraName(const OzrLocale* locale, DateSerial date) {
    const Parts parts = SplitDateSerial(date.days);
    return std::string(GetEraNameForDate(*locale, parts.year, parts.month, parts.day));
}

OzrData LocalDateNow() {
    OzrData date;
    date.SetNow();
    return date;
}

OzrData UniversalDateNow() {
    const plat::CalendarTime now = plat::ToUtcTime(plat::UnixTime());
    OzrData date;
    date.SetDate(now.year, now.month, now.day, now.hour, now.minute, now.second);
    return date;
}
