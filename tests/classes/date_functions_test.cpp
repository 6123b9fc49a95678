#include "engine/classes/functions/date_functions.h"
#include "engine/core/value/ozr_date.h"

#include <gtest/gtest.h>

#include <chrono>
#include <random>

namespace {

namespace chr = std::chrono;
using chr::year_month_day;

constexpr chr::sys_days dayZero = chr::year(1899) / 12 / 31;

year_month_day DateOf(int serial) {
    return dayZero + chr::days(serial);
}

int SerialOf(year_month_day date) {
    return static_cast<int>((chr::sys_days(date) - dayZero).count());
}

// The day that many months later, or the last one that the month has. February has 29 in every year: in
// common ones that is 1 March.
year_month_day AfterMonths(year_month_day date, int months) {
    const auto month = chr::year_month(date.year(), date.month()) + chr::months(months);
    if (month.month() == chr::February && date.day() >= chr::day(29))
        return chr::sys_days(month / 1) + chr::days(28);
    const auto last = (month / chr::last).day();
    return month / std::min(date.day(), last);
}

// Steps from the start towards the end for as long as the day of the month (and the month) is not passed.
// Whether a step is whole is a question of the numbers in the calendar, not of the days that the month has.
int WholeSteps(year_month_day from, year_month_day to, int months) {
    const auto rank = [](year_month_day date, int later) {
        return (int(date.year()) * 12 + int(unsigned(date.month())) + later) * 100 +
               int(unsigned(date.day()));
    };
    int steps = 0;
    if (from <= to)
        while (rank(from, (steps + 1) * months) <= rank(to, 0)) steps++;
    else
        while (rank(from, (steps - 1) * months) >= rank(to, 0)) steps--;
    return steps;
}

constexpr std::array<const char*, 6> units{"y", "m", "d", "md", "ym", "yd"};

std::array<int, 6> Expected(int start, int end) {
    const year_month_day from = DateOf(start), to = DateOf(end);
    const int months = WholeSteps(from, to, 1), years = WholeSteps(from, to, 12);
    const year_month_day anniversary = AfterMonths(from, years * 12);
    return {years,
            months,
            end - start,
            end - SerialOf(AfterMonths(from, months)),
            WholeSteps(anniversary, to, 1),
            end - SerialOf(anniversary)};
}

} // namespace

TEST(DateDifference, AgreesWithStepsThroughTheCalendar) {
    std::mt19937 random(1);
    for (int i = 0; i < 100'000; i++) {
        // Every other pair lies close together, where most rules meet.
        const int start = 1 + static_cast<int>(random() % 73049);
        const int near = std::clamp(start + static_cast<int>(random() % 900) - 450, 1, 73049);
        const int end = i % 2 ? near : 1 + static_cast<int>(random() % 73049);
        std::array<int, 6> differences;
        std::transform(units.begin(), units.end(), differences.begin(), [&](const char* unit) {
            return std::get<int>(DateDifference({start + 0.75}, {end + 0.25}, unit));
        });
        ASSERT_EQ(differences, Expected(start, end)) << start << " to " << end;
    }
}
