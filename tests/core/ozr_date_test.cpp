#include "engine/core/value/ozr_data.h"
#include "engine/core/value/ozr_date.h"
#include "platform/base/system/clock.h"

#include <gtest/gtest.h>

#include <chrono>
#include <ctime>
#include <random>
#include <thread>

namespace {

// Sets the zone of the process for one test.
class ZoneScope {
public:
    explicit ZoneScope(const char* zone) {
        setenv("TZ", zone, 1);
        tzset();
    }
    ~ZoneScope() {
        unsetenv("TZ");
        tzset();
    }
};

OzrLocale JapaneseLocale() {
    OzrLocale locale;
    locale.eras = {{},
                   {1868, 1, 25, 0, "Meiji", "M"},
                   {1912, 7, 30, 1867, "Taisho", "T"},
                   {1926, 12, 25, 1911, "Showa", "S"},
                   {1989, 1, 8, 1925, "\x95\xBD\x90\xAC", "H"}, // the two characters of Heisei
                   {2019, 5, 1, 1988, "Reiwa", "R"}};
    return locale;
}

TEST(Date, AgreesWithTheCalendarOfTheCLibrary) {
    std::mt19937 random(7);
    for (int i = 0; i < 100000; ++i) {
        // Any second from 1900-01-01 to 2099-12-31.
        const std::time_t time =
            -2208988800 + static_cast<std::time_t>(random() % 73049) * 86400 + random() % 86400;
        std::tm tm{};
        gmtime_r(&time, &tm);
        const double serial =
            MakeDateSerial(tm.tm_year + 1900, tm.tm_mon + 1, tm.tm_mday, tm.tm_hour, tm.tm_min, tm.tm_sec);
        ASSERT_NEAR(serial, static_cast<double>(time) / 86400 + 25568, 1e-9);

        const OzrDateParts parts = SplitDateSerial(serial);
        const int got[] = {parts.year,   parts.month,  parts.day,    parts.hour,
                           parts.minute, parts.second, parts.weekday};
        const int want[] = {tm.tm_year + 1900, tm.tm_mon + 1, tm.tm_mday,          tm.tm_hour,
                            tm.tm_min,         tm.tm_sec,     (tm.tm_wday + 6) % 7};
        ASSERT_TRUE(std::equal(std::begin(got), std::end(got), want)) << time;
    }
}

TEST(Date, MakesAndSplitsTheEdges) {
    EXPECT_EQ(MakeDateSerial(1900, 1, 1), 1);
    EXPECT_EQ(MakeDateSerial(2000, 3, 1) - MakeDateSerial(2000, 2, 28), 2);
    EXPECT_EQ(MakeDateSerial(2021, 2, 29), MakeDateSerial(2021, 3, 1));
    EXPECT_EQ(MakeDateSerial(1900, 1, 1, 12), 1.5);
    const int refused[][6] = {{2100, 1, 1, 0, 0, 0},  {1899, 12, 31, 0, 0, 0}, {2021, 2, 30, 0, 0, 0},
                              {2021, 4, 31, 0, 0, 0}, {2021, 0, 1, 0, 0, 0},   {2021, 13, 1, 0, 0, 0},
                              {2021, 1, 0, 0, 0, 0},  {2021, 1, 1, 24, 0, 0},  {2021, 1, 1, 0, 60, 0},
                              {2021, 1, 1, 0, 0, -1}};
    for (const auto& row : refused)
        EXPECT_EQ(MakeDateSerial(row[0], row[1], row[2], row[3], row[4], row[5]), 0);

    const OzrDateParts time = SplitDateSerial(0.75);
    EXPECT_EQ(time.year, 0);
    EXPECT_EQ(time.hour, 18);
    const OzrDateParts late = SplitDateSerial(MakeDateSerial(2021, 12, 31) + 86399.7 / 86400);
    EXPECT_EQ(late.year * 10000 + late.month * 100 + late.day, 20220101);
    EXPECT_EQ(late.weekday, 5);
    EXPECT_EQ(late.hour, 0);
    EXPECT_EQ(SplitDateSerial(MakeDateSerial(2099, 12, 31) + 366).year, 2101);
    for (const double wild : {1e300, -1e300, double(NAN), double(INFINITY)})
        EXPECT_EQ(SplitDateSerial(wild).year, 0);
}

TEST(Date, ReachesMidnightBySumsOfTimesAndLeavesItAgain) {
    const auto dateOf = [](double serial) {
        OzrData date;
        date.SetDateSerial(serial);
        return date;
    };
    const OzrData midnight = dateOf(MakeDateSerial(2026, 4, 1));
    for (const int seconds : {10, 60, 300, 600, 1200}) {
        double sum = MakeDateSerial(2026, 3, 31);
        for (int at = 0; at < 86400; at += seconds) sum += seconds / 86400.0;
        EXPECT_EQ(dateOf(sum).GetText(), "2026/04/01") << seconds;
    }
    double sum = MakeDateSerial(2026, 3, 31, 23, 50);
    for (int slot = 0; slot < 2; slot++) sum += 5 / 1440.0;
    double month = MakeDateSerial(2026, 3, 1);
    for (int slot = 0; slot < 31 * 288; slot++) month += 5 / 1440.0;
    for (const double late : {sum, month}) {
        ASSERT_LT(late, midnight.Number());
        OzrData number;
        number.SetDouble(late);
        EXPECT_TRUE(dateOf(late).IsEqual(midnight));
        EXPECT_TRUE(number.IsEqual(midnight));
        EXPECT_TRUE(midnight.IsEqual(number));
    }

    OzrData clock = midnight;
    for (int step = 0; step < 8; step++) clock = dateOf(clock.Number() - 0.25 / 86400);
    EXPECT_EQ(clock.GetText(), "2026/03/31 23:59:58");
}

TEST(Date, ReadsWhatIsWrittenForDatesAndDurations) {
    std::mt19937 random(11);
    for (int i = 0; i < 20000; i++) {
        const double serial = i % 2 ? random() % 86400 / 86400.0 : 1 + random() % 6000000000 / 86400.0;
        OzrData written;
        written.SetDateSerial(serial);
        const double read = ParseDateText(nullptr, written.GetText());
        ASSERT_NEAR(read, serial, 0.51 / 86400) << written.GetText();
    }
}

std::string Read(const OzrLocale* locale, const char* text) {
    return FormatDateSerial(locale, ParseDateText(locale, text), "YYYYMMDD HH24MISS");
}

TEST(Date, ReadsTheFormsThatPeopleWrite) {
    const OzrLocale japan = JapaneseLocale();
    const struct {
        const char* text;
        const char* date; // its time is 000000 unless it is given
    } cases[] = {
        {"2021/12/14", "20211214"},
        {"2021-12-14", "20211214"},
        {"2021.12.14", "20211214"},
        {"21/12/14", "20211214"},
        {"20211214", "20211214"},
        {"211214", "20211214"},
        {"51231", "19951231"},
        {"99.12.31", "19991231"},
        {"5/1/1", "19950101"},
        {"4/1/1", "20040101"},
        {"021/1/1", "20210101"},
        {"999/1/1", "19990101"},
        {" (2021/12/14", "20211214"},
        {"2021/12/14 10:20", "20211214 102000"},
        {"2021/12/14  1:2:3", "20211214 010203"},
        {"2021/12/14 10:20:30:999", "20211214 102030"},
        {"2021/12/14/ 10:20 ", "20211214 102000"},
        {"2021/12/14 10: 20", "20211214 102000"},
        {"H31/4/30", "20190430"},
        {"h.31.4.30", "20190430"},
        {"H310430", "20190430"},
        {"Showa 64/1/7", ""},
        {"Showa64/1/7 6:33", "19890107 063300"},
        {"\x95\xBD\x90\xAC"
         "1/1/8",
         "19890108"},
        {"R5/1", ""},
        {"12/14", ""},
        {"2021/12/14 10", ""},
        {"2021/12/14T10:20", ""},
        {"2021/12/14 10:20:30:1:2", ""},
        {"2021/12/14/15", ""},
        {"2021//14", ""},
        {"2021/13/1", ""},
        {"2021,12,14", ""},
        {"Q1/1/1", ""},
        {"1234", ""},
        {"", ""},
        {"/ -", ""},
        {"2021/12/14 :20", "20211214 002000"},
        {"2021/12/14 10 :20", ""},
        {"9999999999999999999999/1/1", ""},
        {"2026/03/31 24:00", "20260401"},
        {"2026/03/31 24:01", ""},
        {"2026/02/30 24:00", ""},
        {"0000/00/00 00:20", "00000000 002000"},
        {"0000/00/00 24:00", "19000101"},
        {"0000/00/00 00:60", ""},
        {"0000/00/00 00:00:00", ""},
        {"0000/00/00", ""},
    };
    for (const auto& row : cases) {
        std::string want = row.date;
        if (want.size() == 8) want += " 000000";
        EXPECT_EQ(Read(&japan, row.text), want) << row.text;
    }
    EXPECT_EQ(ParseDateText(nullptr, "H31/4/30"), 0);
}

TEST(Date, TurnsNamedDatesIntoLocalTime) {
    const struct {
        const char* text;
        const char* date; // in Japan
    } cases[] = {
        {"Tue, 14 Dec 2021 10:20:30 GMT", "20211214 192030"},
        {"14 dec 2021 15:00", "20211215 000000"},
        {"Tue, 14 Dec 2021 10:20:30 +0900", "20211214 102030"},
        {"14Dec2021 10:20 EST", "20211215 002000"},
        {"Tue 14 Dec 2021 102030 xyz-0130", "20211214 205030"},
        {"14 Dec 2021 GMT+0900", "20211214 000000"},
        {"Tue, 14 2021", ""},
        {"14 Dec 21", ""},
    };
    const ZoneScope japan("JST-9");
    for (const auto& row : cases) EXPECT_EQ(Read(nullptr, row.text), row.date) << row.text;
    EXPECT_EQ(ParseDateText(nullptr, "Tue, 14 Dec 2021 10:20:30 +0900"),
              MakeDateSerial(2021, 12, 14, 10, 20, 30));
}

TEST(Date, GoesByTheSummerTimeOfItsDay) {
    const ZoneScope newYork("EST5EDT,M3.2.0,M11.1.0");
    const struct {
        const char* text;
        const char* local;
        const char* universal;
    } cases[] = {
        {"Tue, 13 Jul 2021 10:00:00 GMT", "06:00 -0400", "10:00"},
        {"Wed, 13 Jan 2021 10:00:00 GMT", "05:00 -0500", "10:00"},
        {"Sun, 14 Mar 2021 06:59:59 GMT", "01:59 -0500", "06:59"},
        {"Sun, 14 Mar 2021 07:00:00 GMT", "03:00 -0400", "07:00"},
    };
    for (const auto& row : cases) {
        const double serial = ParseDateText(nullptr, row.text);
        EXPECT_EQ(FormatDateSerial(nullptr, serial, "HH24:MI TZ"), row.local);
        EXPECT_EQ(FormatDateSerial(nullptr, serial, "uHH24:MI"), row.universal);
        EXPECT_EQ(LocalFromUniversal(UniversalFromLocal(serial)), serial);
    }
}

TEST(Date, KnowsItsErasAndTheirNeighbours) {
    const OzrLocale japan = JapaneseLocale();
    EXPECT_EQ(GetEraSymbolForDate(japan, 1989, 1, 7), "S");
    EXPECT_EQ(GetEraYearForDate(japan, 1989, 1, 7), 64);
    EXPECT_EQ(GetEraSymbolForDate(japan, 1989, 1, 8), "H");
    EXPECT_EQ(GetEraYearForDate(japan, 2021, 12, 14), 3);
    EXPECT_EQ(FindEraForDate(japan, 1850, 1, 1), nullptr); // the marker is no era

    EXPECT_EQ(GetEraNameBySymbol(japan, 's'), "Showa");
    EXPECT_EQ(GetEraNameBySymbol(japan, 'x'), "");
    EXPECT_EQ(GetEraNameBySymbol(japan, '\0'), "");
    EXPECT_EQ(GetEraSymbolByName(japan, "TAISHO"), "T");
    EXPECT_EQ(GetEraSymbolByName(japan, "Tai"), "");
    EXPECT_EQ(EraSymbolYearToYear(japan, 'H', 31), 2019);
    EXPECT_EQ(EraTextYearToYear(japan, "Showa", 64), 1989);
    EXPECT_EQ(EraTextYearToYear(japan, "showa", 64), 0);

    EXPECT_EQ(GetPreviousEraSymbol(japan, 'T'), "M");
    EXPECT_EQ(GetPreviousEraSymbol(japan, 'M'), "");
    EXPECT_EQ(GetPreviousEraSymbol(japan, 'x'), "R");
    EXPECT_EQ(GetNextEraSymbol(japan, 'H'), "R");
    EXPECT_EQ(GetNextEraSymbol(japan, 'R'), "");
    EXPECT_EQ(GetNextEraSymbol(japan, 'x'), "");
    EXPECT_EQ(GetLastEra(japan), &japan.eras.back());
    EXPECT_EQ(GetFirstDatedEra(japan), &japan.eras[1]);
    EXPECT_EQ(GetFirstDatedEra(OzrLocale()), nullptr);
    EXPECT_EQ(GetLastEra(OzrLocale()), nullptr);

    int year = 1988, month = 12, day = 31;
    ASSERT_TRUE(GetNextEraStart(japan, year, month, day));
    EXPECT_EQ(MakeDateSerial(year, month, day), MakeDateSerial(1989, 1, 8));
    ASSERT_TRUE(GetNextEraStart(japan, year, month, day));
    EXPECT_FALSE(GetNextEraStart(japan, year, month, day));
    EXPECT_EQ(year, 2019);
    year = 0;
    EXPECT_FALSE(GetNextEraStart(japan, year, month, day));

    OzrDateParts parts;
    EXPECT_TRUE(SplitDateSerialWithEra(japan, MakeDateSerial(2019, 4, 30), parts));
    EXPECT_EQ(parts.eraSymbol, 'H');
    EXPECT_EQ(parts.eraYear, 31);
    EXPECT_FALSE(SplitDateSerialWithEra(OzrLocale(), 1, parts));
    EXPECT_EQ(parts.year, 1900);
}

TEST(Date, FollowsAZoneThatChanges) {
    const ZoneScope zone("UTC");
    const auto hour = [] { return plat::ToLocalTime(0).hour; };
    ASSERT_EQ(hour(), 0);
    setenv("TZ", "UTC-5", 1);
    for (int tenths = 0; tenths < 30 && hour() == 0; ++tenths)
        std::this_thread::sleep_for(std::chrono::milliseconds(100)); // it looks once a second
    EXPECT_EQ(hour(), 5);
}

TEST(Date, SplitsValuesOfOtherTypes) {
    OzrData date, text, number;
    date.SetDate(2021, 12, 14, 13, 5, 9);
    text.SetString("2021/12/14 13:05:09");
    number.SetNumber(date.Number());
    for (const OzrData& value : {date, text, number}) {
        EXPECT_EQ(value.GetYear(nullptr) * 10000 + value.GetMonth(nullptr) * 100 + value.GetDay(nullptr),
                  20211214);
        EXPECT_EQ(value.GetHours(nullptr) * 10000 + value.GetMinutes(nullptr) * 100 +
                      value.GetSeconds(nullptr),
                  130509);
        EXPECT_EQ(value.GetDayOfWeek(nullptr), 1);
    }
    OzrData now;
    now.SetNow();
    const std::time_t clock = std::time(nullptr);
    std::tm local{};
    localtime_r(&clock, &local);
    EXPECT_NEAR(
        now.Number(),
        MakeDateSerial(local.tm_year + 1900, local.tm_mon + 1, local.tm_mday, local.tm_hour, local.tm_min),
        0.01);
}

} // namespace
