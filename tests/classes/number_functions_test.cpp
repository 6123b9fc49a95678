#include "engine/classes/functions/number_functions.h"
#include "platform/base/text/codepage.h"

#include <gtest/gtest.h>

TEST(KanjiNumeral, WritesEachMode) {
    const struct {
        double number;
        std::optional<int> mode;
        const char* text;
    } cases[] = {
        {1234, {}, "千二百三十四"},
        {10000, {}, "一万"},
        {100000000, 1, "一億"},
        {10010001, 1, "千一万一"},
        {10, 2, "拾"},
        {20, 2, "弐拾"},
        {1111, 2, "千百拾壱"},
        {105, 3, "一〇五"},
        {-2.5, {}, "－二"},
        {-0.4, {}, "〇"},
        {0, {}, "〇"},
        {0, 3, ""},
        {1e20, {}, "一垓"},
        {-1e72, {}, "無量大数より大きい"},
        {1e63, 3, "桁数が多すぎる"},
        {9007199254740993.0, {}, "九千七兆千九百九十二億五千四百七十四万九百九十二"},
    };
    for (const auto& each : cases)
        EXPECT_EQ(plat::Utf8FromNarrow(KanjiNumeral(each.number, each.mode)), each.text) << each.number;
}

TEST(NextRandom, FollowsTheMinimalStandardGenerator) {
    uint32_t state = 1;
    for (int i = 0; i < 10'000; i++) NextRandom(state);
    EXPECT_EQ(state, 1043618065U);
}
