#include "platform/base/text/number_text.h"
#include "platform/base/text/visible_digits.h"

#include <gtest/gtest.h>

#include <cmath>
#include <limits>
#include <random>

namespace {

TEST(NumberText, ReadsWhatScriptsWriteAndNothingElse) {
    const struct {
        const char* text;
        double value;
        size_t used;
    } cases[] = {
        {"12", 12, 2},
        {" \t-3.50x", -3.5, 7},
        {"+.5", .5, 3},
        {"5.", 5, 2},
        {"1e3", 1000, 3},
        {"1E-2,", .01, 4},
        {"1e", 1, 1},
        {"1e+", 1, 1},
        {"0x10", 0, 1},
        {"info", 0, 0},
        {"nan", 0, 0},
        {"", 0, 0},
        {".", 0, 0},
        {"-", 0, 0},
        {"- 1", 0, 0},
        {"1,5", 1, 1},
        {"--1", 0, 0},
        {"1e-999", 0, 6},
        {"0e999", 0, 5},
        {"1 2", 1, 1},
        {"1e999", HUGE_VAL, 5},
        {"-1e999", -HUGE_VAL, 6},
    };
    for (const auto& row : cases) {
        size_t used = 99;
        EXPECT_EQ(plat::ParseDouble(row.text, &used), row.value) << row.text;
        EXPECT_EQ(used, row.used) << row.text;
    }
    EXPECT_EQ(plat::ParseDouble("1" + std::string(400, '0')), HUGE_VAL);
    EXPECT_EQ(plat::ParseDouble("0." + std::string(400, '0') + "1"), 0);
    EXPECT_EQ(plat::ParseDouble("0." + std::string(400, '0') + "1e9"), 0);
    EXPECT_EQ(plat::ParseDouble("1e-99999999999999999999"), 0);
}

TEST(NumberText, ReadsWholeNumbers) {
    const struct {
        const char* text;
        int32_t value;
        size_t used;
    } cases[] = {
        {"42abc", 42, 2},
        {" -7.9", -7, 3},
        {"+5", 5, 2},
        {"", 0, 0},
        {"+", 0, 0},
        {"x1", 0, 0},
        {"2147483647", 2147483647, 10},
        {"-2147483648", INT32_MIN, 11},
        {"4294967295", -1, 10},
        {"99999999999999999999", 0, 20},
    };
    for (const auto& row : cases) {
        size_t used = 99;
        EXPECT_EQ(plat::ParseInt(row.text, &used), row.value) << row.text;
        EXPECT_EQ(used, row.used) << row.text;
    }
}

TEST(NumberText, RoundsHalvesAwayFromZero) {
    const struct {
        double value;
        int decimals;
        const char* text;
    } cases[] = {
        {0.5, 0, "1"},
        {2.5, 0, "3"},
        {-2.5, 0, "-3"},
        {0.125, 2, "0.13"},
        {1.005, 2, "1.00"}, // below the half
        {9.996, 2, "10.00"},
        {99.5, 0, "100"},
        {-0.5, 0, "-1"},
        {0.49, 0, "0"},
        {1e20, 0, "100000000000000000000"},
        {1234.5, 1, "1234.5"},
        {3, 2, "3.00"},
        {0, 0, "0"},
        {0.375, 2, "0.38"},
        {5e-324, 3, "0.000"},
    };
    for (const auto& row : cases) EXPECT_EQ(plat::FormatDecimal(row.value, row.decimals), row.text);
}

// Rounds the exact decimal expansion by hand.
std::string RoundedByHand(double value, int decimals) {
    char exact[1500];
    std::snprintf(exact, sizeof exact, "%.1080f", value);
    std::string text = std::string("0") + exact;
    const size_t end = text.find('.') + 1 + static_cast<size_t>(decimals);
    const bool up = text[end] >= '5';
    text.resize(end);
    for (size_t at = end; up && at-- > 0;) {
        if (text[at] == '.') continue;
        text[at] = text[at] == '9' ? '0' : static_cast<char>(text[at] + 1);
        if (text[at] != '0') break;
    }
    if (decimals == 0) text.pop_back();
    return text.substr(text[0] == '0' ? 1 : 0);
}

TEST(NumberText, RoundsLikeTheExactDecimalValue) {
    std::mt19937_64 random(1);
    for (int i = 0; i < 20000; ++i) {
        const int decimals = static_cast<int>(random() % 16);
        const auto eighths = static_cast<double>(random() % 1000000) / 8; // many exact halves
        const double value =
            i % 2 ? eighths
                  : std::ldexp(static_cast<double>(random() >> 11), -static_cast<int>(random() % 90));
        ASSERT_EQ(plat::FormatDecimal(value, decimals), RoundedByHand(value, decimals))
            << value << " " << decimals;
    }
}

TEST(NumberText, RoundsWhatPeopleSee) {
    const struct {
        double value;
        int decimals;
        const char* text;
    } cases[] = {
        {1.005, 2, "1.01"},
        {1.15 * 0.5, 2, "0.58"}, // 0.57499999999999996
        {-1.15 * 0.5, 2, "-0.58"},
        {0.1 + 0.2 - 0.05, 1, "0.3"},
        {1.0049, 2, "1.00"},
        {9.995, 2, "10.00"},
        {99.5, 0, "100"},
        {-0.5, 0, "-1"},
        {0.285, 20, "0.28499999999999997558"}, // more than people see
        {1e20, 2, "100000000000000000000.00"},
        {HUGE_VAL, 2, "inf"},
    };
    for (const auto& row : cases) EXPECT_EQ(plat::FormatRounded(row.value, row.decimals), row.text);
}

TEST(NumberText, WritesExponentsOfThreeDigits) {
    const struct {
        double value;
        int decimals;
        const char* text;
    } cases[] = {
        {15, 1, "1.5e+001"},      {15, 0, "2e+001"},
        {25, 0, "3e+001"},        {0, 2, "0.00e+000"},
        {9.96, 1, "1.0e+001"},    {-9.5, 0, "-1e+001"},
        {1e-7, 0, "1e-007"},      {1e300, 1, "1.0e+300"},
        {0.00125, 1, "1.3e-003"}, {1234.5678, 15, "1.234567800000000e+003"},
        {1.005, 2, "1.01e+000"},  {9.9999999999999996, 3, "1.000e+001"},
    };
    for (const auto& row : cases) EXPECT_EQ(plat::FormatExponent(row.value, row.decimals), row.text);
}

TEST(NumberText, WritesSignificantDigits) {
    const struct {
        double value;
        int digits;
        const char* text;
    } cases[] = {
        {1234.5, 5, "1234.5"},  {1234.5, 4, "1235"},  {1234.5, 3, "1.23e+003"}, {0.0001, 3, "0.0001"},
        {0.00001, 3, "1e-005"}, {999.5, 3, "1e+003"}, {100, 3, "100"},          {0, 5, "0"},
        {-2.5, 1, "-3"},        {1e15, 15, "1e+015"}, {1.005, 3, "1.01"},
    };
    for (const auto& row : cases) EXPECT_EQ(plat::FormatGeneral(row.value, row.digits), row.text);
}

// Those that the text has, also beside powers of ten and at exact halves.
TEST(NumberText, KnowsTheVisibleDigitsWithoutTheText) {
    std::mt19937 random(1);
    const auto expectSame = [](double number) {
        const std::string text = plat::FormatExponent(number, 14);
        EXPECT_EQ(plat::VisibleDigits::Of(number).Number(), plat::ParseDouble(text)) << text;
        const std::string digits = std::to_string(plat::VisibleDigits::Of(number).digits);
        EXPECT_EQ(digits.substr(0, 1) + "." + digits.substr(1), text.substr(0, 16));
    };
    for (int power = -12; power < 18; power++) {
        const double ten = plat::ParseDouble("1e" + std::to_string(power));
        for (const double end : {0.0, HUGE_VAL}) {
            double near = ten;
            for (int i = 0; i < 12; i++, near = std::nextafter(near, end)) expectSame(near);
        }
        for (int i = 0; i < 200; i++) expectSame(ten * random() / random.max() + ten);
        for (int i = 0; i < 20; i++) expectSame(std::ldexp(1 + random() % 1000, power * 3));
    }
    EXPECT_EQ(plat::VisibleDigits::Of(0).Number(), 0);
}

TEST(NumberText, NarrowsNumbersWithoutSurprises) {
    EXPECT_EQ(plat::ToInt32(-3.9), -3);
    EXPECT_EQ(plat::ToInt32(4278190335.0), static_cast<int32_t>(0xFF0000FF));
    EXPECT_EQ(plat::ToInt32(1e300), 0);
    EXPECT_EQ(plat::ToInt32(std::nan("")), 0);
    EXPECT_EQ(plat::ToInt64(-9223372036854775808.0), INT64_MIN);
    EXPECT_EQ(plat::ToInt64(9223372036854775808.0), 0);
}

} // namespace
