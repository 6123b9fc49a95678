#include "engine/core/value/ozr_data.h"
#include "engine/core/value/ozr_date.h"
#include "engine/core/value/ozr_fixed.h"

#include <gtest/gtest.h>

#include <cmath>
#include <ctime>

namespace {

OzrData Number(double value) {
    OzrData data;
    data.SetNumber(value);
    return data;
}

TEST(Picture, WritesPlainNumbersWithFifteenDigits) {
    const struct {
        double value;
        const char* text;
    } cases[] = {
        {42, "42"},
        {-42, "-42"},
        {1234.5, "1234.5"},
        {0.1 + 0.2, "0.3"},
        {2.0 / 3, "0.66666666666667"},
        {1e20, "100000000000000000000"},
        {-0.25, "-0.25"},
        {1234567890.123456, "1234567890.12346"},
        {2147483648.0, "2147483648"},
        {123456789012345678.0, "123456789012345680"},
    };
    for (const auto& row : cases) EXPECT_EQ(Number(row.value).GetText(), row.text);
}

TEST(Picture, WritesNumbers) {
    const struct {
        double value;
        const char* picture;
        const char* text;
        int decimals = -1;
    } cases[] = {
        {1234.5, "", "1234.5"},
        {1234.5, "9,999.99", "1,234.50"},
        {12.346, "999.99", "12.35"},
        {1.15 * 0.5, "0.99", "0.58"}, // as 0.575, which people see
        {1.005, "S9.99", "+1.01"},
        {5, "000", "005"},
        {5, "  9", "  5"},
        {0.5, "9.99", ".50"},
        {0.5, "0.99", "0.50"},
        {1234.5, "9999", "1234"}, // cut, not rounded
        {-1234, "9999", "1234"},  // only S and MI show a sign
        {-1234, "S9999", "-1234"},
        {1234, "9999S", "1234+"},
        {-12, "MI9999", "-12"},
        {12, "MI9999", " 12"},
        {-12, "MI   9", "  -12"},
        {-1234, "9999MI", "1234-"},
        {1234, "9999MI", "1234 "},
        {1234567, "999", "567 ! "},
        {1234567, "!999", "567"},
        {9.996, "9.99", ".00 ! "}, // grows past its places
        {9.996, "99.99", "10.00"},
        {-3, "@", "-3"},
        {-3, "S@", "-3"},
        {3, "@*", "3.00", 2},
        {3, "@*", "3.", 0}, // while a point was just typed
        {3.125, "@*", "3.125", 2},
        {1.5, "99.9*", "1.500", 3},
        {1234, "L9,999", "\\1,234"},
        {1234, "9,999L", "1,234\\"},
        {1234, "$9,999", "$1,234"},
        {-5, "L", "\\-5"}, // without places: as it is
        {1234, "9,999c", "1,234c?"},
        {1234, "M9999", "?1234"},
        {1234567, "9,999,999", "1,234,567"},
        {123456, "9,999,999", "123,456"},
        {1234567, "         9,999,999", "       1,234,567"}, // commas take the room of blanks
        {1234567.5, ",", "1,234,567"},
        {0, "9,999", ""},
        {0, "9,990", "0"},
        {7, "\"No. \"99\" x\"", "No. 7 x"},
        {7, "\"No. ", "No. 7"},
        {7, "99 \x89\x7E", "7\x89\x7E?"}, // a two-byte character stays whole
        {12.5, "99D9", "12.5"},
    };
    for (const auto& row : cases)
        EXPECT_EQ(Number(row.value).Format(nullptr, row.picture, row.decimals), row.text)
            << row.value << " " << row.picture;

    EXPECT_EQ(Number(0).Format(nullptr, "N999", -1, 0), "");
    EXPECT_EQ(Number(7).Format(nullptr, "N999", -1, -1), "7");
    EXPECT_EQ(Number(0).FormatNumber(nullptr, "S990", -1, -1, true), "-0");
    EXPECT_EQ(Number(0).FormatNumber(nullptr, "@", -1, -1, true), "-0");
    EXPECT_EQ(Number(HUGE_VAL).Format(nullptr, "99.9"), "inf");

    OzrLocale euro;
    euro.currencySymbol = "EUR";
    EXPECT_EQ(Number(5).Format(&euro, "9L"), "5EUR");
    EXPECT_EQ(Number(5).FormatNumberForEdit(&euro, "L9", -1, -1), "EUR5");
}

TEST(Picture, WritesNumbersForTheirEdit) {
    const struct {
        double value;
        const char* picture;
        const char* text;
    } cases[] = {
        {-9.9, "\"ab\"S99.9\"\x89\x7E\"", "__-9.9__"},
        {12, "MI9999", "+12"},
        {-12, "MI9999", "-12"},
        {12, "9999MI", "12+"},
        {1234, "9,999L", "1,234\\"},
    };
    for (const auto& row : cases)
        EXPECT_EQ(Number(row.value).FormatNumberForEdit(nullptr, row.picture, -1, -1), row.text)
            << row.picture;
}

TEST(Picture, WritesFixedNumbers) {
    const struct {
        const char* value;
        const char* picture;
        const char* text;
        int decimals = -1;
    } cases[] = {
        {"1.2345", "9.9*", "1.23", 2},
        {"1.2399", "9.99", "1.23"},
        {"12", "9.99", "2.00 ! "},
        {"-1.5", "", "-1.5"},
        {"-0.5", "", "-0.5"},
        {"1234.5", "9,999.99", "1,234.50"},
        {"-3", "@", "-3"},
        {"-3", "S@", "-3"},
        {"1234.5", "L9,999", "\\1,234"},
        {"7", "@@", "77"},
        {"3", "@*", "3", 2},
        {"-2", "99MI", "2-"},
        {"922337203685477", "", "922337203685477"},
    };
    for (const auto& row : cases) {
        OzrData value;
        value.SetFixed(ParseFixed(row.value));
        EXPECT_EQ(value.Format(nullptr, row.picture, row.decimals), row.text)
            << row.value << " " << row.picture;
    }
    OzrData lowest;
    lowest.SetFixed(INT64_MIN);
    EXPECT_EQ(lowest.GetText(), "-922337203685477.5808");
}

class DatePicture : public testing::Test {
protected:
    DatePicture() { SetZone("JST-9"); }
    ~DatePicture() override {
        unsetenv("TZ");
        tzset();
    }
    static void SetZone(const char* zone) {
        setenv("TZ", zone, 1);
        tzset();
    }

    OzrLocale eras_;
    OzrData date_;

    void SetUp() override {
        eras_.eras = {{},
                      {1926, 12, 25, 0, "Showa", "S"},
                      {1989, 1, 8, 1925, "Heisei", "H"},
                      {2019, 5, 1, 1988, "Reiwa", "R"}};
        eras_.SetDayNames({"Mo", "Tue", "We", "Thu", "Fri", "Sat", "Sun"});
        date_.SetDate(2021, 12, 14, 13, 5, 9);
    }
};

TEST_F(DatePicture, WritesDates) {
    const struct {
        const char* picture;
        const char* text;
    } cases[] = {
        {"", "2021/12/14 13:05:09"},
        {"YYYY/MM/DD HH24:MI:SS", "2021/12/14 13:05:09"},
        {"YY-MM-DD", "21-12-14"},
        {"YYY Y YYYYY", "021 1 20211"},
        {"HH:MI", "01:05"},
        {"DY, DD MON YYYY", "TUE, 14 DEC 2021"},
        {"dy month,mon;", "Tue December ,Dec;"},
        {"day", "Tuesday  "},
        {"DAY.MONTH", "TUESDAY  .DECEMBER "},
        {"DJ", "TUE"},
        {"@", "2021/12/14 13:05:09"},
        {"@d", "2021/12/14"},
        {"@t", "2021/12/14 13:05"},
        {"@s", "2021/12/14 13:05:09"},
        {"HH24 uHH24:MI", "13 04:05"},
        {"TZ", "+0900"},
        {"\"Date: \"YYYY", "Date: 2021"},
        {"MMM", "12M?"},
        {"D H x", "D? H? x?"},
        {"\x94\x4E", "\x94\x4E?"},
        {"WR", "W?R?"},
    };
    for (const auto& row : cases) EXPECT_EQ(date_.Format(nullptr, row.picture), row.text) << row.picture;
    EXPECT_EQ(date_.Format(&eras_, "WR WSWYY/MM WY WYYY DJ"), "Reiwa R03/12 3 003 Tue");

    EXPECT_EQ(FormatDateSerial(&eras_, MakeDateSerial(1920, 1, 1), "WRWS YYYY"), " 1920"); // before the eras

    const auto format = [](double serial, const char* picture) {
        return FormatDateSerial(nullptr, serial, picture);
    };
    EXPECT_EQ(format(0, "YYYY"), "");
    EXPECT_EQ(format(-1, ""), "");
    EXPECT_EQ(format(0.75, ""), "0000/00/00 18:00");
    EXPECT_EQ(format(0.75, "MON|"), "   |?");
    EXPECT_EQ(format(MakeDateSerial(2021, 1, 1), ""), "2021/01/01");
    EXPECT_EQ(format(MakeDateSerial(2021, 1, 1, 0, 0, 5), ""), "2021/01/01 00:00:05");
    EXPECT_EQ(format(MakeDateSerial(2021, 1, 1, 0, 30), "HH"), "00");
    EXPECT_EQ(format(MakeDateSerial(2021, 1, 1, 12, 30), "HH"), "12");
    EXPECT_EQ(format(MakeDateSerial(2021, 1, 1, 9), "u@"), "2021/01/01");
    EXPECT_EQ(format(MakeDateSerial(2021, 1, 1, 8), "u@t"), "2020/12/31 23:00");
    SetZone("UTC0");
    EXPECT_EQ(format(1, "TZ"), "-0000");
    SetZone("NST3:30");
    EXPECT_EQ(format(1, "TZ"), "-0330");
}

TEST_F(DatePicture, MakesTemplatesForDateEdits) {
    const char* none = "(none)";
    const struct {
        const char* picture;
        const char* mask;
        const char* blank;
    } cases[] = {
        {"", "YYYY_MM_DD", "____/__/__"},
        {"YY/MM/DD HH24:MI", "YY_MM_DD_hh_mm", "__/__/__ __:__"},
        {"@", "YYYY_MM_DD", "____/__/__"},
        {"@d", "YYYY_MM_DD", "____/__/__"},
        {"@t", "YYYY_MM_DD_hh_mm", "____/__/__ __:__"},
        {"@s", "YYYY_MM_DD_hh_mm_ss", "____/__/__ __:__:__"},
        {"DD MON, MONTH", "DD_222__111111111", "__ ___, _________"},
        {"mon month HH:SS", "444_333333333_hh_ss", "___ _________ __:__"},
        {"DAYYYYY", "dddddddddYYYY", "_____________"},
        {"DY dy day DJ DD", "yyy_vvv_wwwwwwwww_jjj_DD", "___ ___ _________ ___ __"},
        {"\"\x94\x4E\"MM", "__MM", "\x94\x4E__"},
        {"WRWYY", "RRRRWW", "\x81\x51\x81\x51__"},
        {"WSWY", none, "__"},
        {"Y", none, "_"},
        {"/", none, "/"},
        {"DAY", none, "_________"},
        {"YYYYY", none, none},
        {"MMM", none, none},
        {"MMMM", none, none},
        {"HHHH", none, none},
        {"DYDAY", none, none},
        {"WYYY", none, none},
        {"MM TZ", none, none},
        {"MMx", none, none},
    };
    for (const auto& row : cases) {
        EXPECT_EQ(BuildDateMaskTemplate(&eras_, row.picture).value_or(none), row.mask) << row.picture;
        EXPECT_EQ(BuildDateDisplayTemplate(&eras_, row.picture).value_or(none), row.blank) << row.picture;
    }
    EXPECT_FALSE(BuildDateMaskTemplate(nullptr, "WS/MM"));
}

TEST(Picture, WritesTexts) {
    const struct {
        const char* text;
        const char* picture;
        const char* result;
    } cases[] = {
        {"ABCDEF", "", "ABCDEF"},
        {"ABCDEF", "@", "ABCDEF"},
        {"ABCDEF", "S2.3", "CDE"},
        {"ABCDEF", "S4", "EF"},
        {"ABCDEF", "S.2", "AB"},
        {"ABCDEF", "S9", ""},
        {"ABCDEF", "S1.99", "BCDEF"},
        {"ABCDEF", "S", "ABCDEF"},
        {"AB", "\"<\"@\">\"N-", "<AB>-?"},
        {"\x83\x41\x83\x42"
         "C",
         "S1.3",
         "\x83\x42"
         "C"}, // no half characters
        {"\x83\x41\x83\x42"
         "C",
         "S.3", "\x83\x41"},
        {"AB", "\x83\x40@", "\x83\x40?AB"},
    };
    for (const auto& row : cases) {
        OzrData value;
        value.SetString(row.text);
        EXPECT_EQ(value.Format(nullptr, row.picture), row.result) << row.picture;
    }
    OzrData value;
    value.SetString("AB");
    EXPECT_EQ(value.Format(nullptr, "N@", -1, 0), "");
    EXPECT_EQ(value.Format(nullptr, "\"N\"@", -1, 0), "NAB");
    value.SetString(std::string(9000, 'x'));
    EXPECT_EQ(value.Format(nullptr, "S.2"), "xx");
}

} // namespace
