#include "engine/classes/functions/text_functions.h"
#include "platform/base/text/codepage.h"

#include <algorithm>
#include <gtest/gtest.h>

#include <numeric>
#include <random>
#include <vector>

namespace {

using Characters = std::vector<std::string>;

std::string Join(Characters::const_iterator from, Characters::const_iterator to) {
    return std::accumulate(from, to, std::string());
}

// Letters, and characters whose second byte is one of these letters, a backslash or a first byte.
Characters RandomText(std::mt19937& random, size_t most) {
    static const Characters letters{"A", "C", "\\", "\x83\x41", "\x83\x43", "\x83\x5C", "\x83\x83", "\xB1"};
    Characters text(random() % (most + 1));
    for (std::string& each : text) each = letters[random() % letters.size()];
    return text;
}

} // namespace

TEST(TextFunctions, TakeDoubleByteCharactersAsOne) {
    std::mt19937 random(1);
    constexpr auto unit = TextUnit::Character;
    for (int i = 0; i < 20'000; i++) {
        const Characters characters = RandomText(random, 9), wanted = RandomText(random, 2);
        const std::string whole = Join(characters.begin(), characters.end());
        const CountedText text(whole);
        const std::string search = Join(wanted.begin(), wanted.end());
        const auto begin = characters.begin(), end = characters.end();
        const auto size = static_cast<int>(characters.size());
        const int start = static_cast<int>(random() % 10), count = static_cast<int>(random() % 10);
        const int from = std::min(start, size), to = std::min(from + count, size);

        ASSERT_EQ(CountTextUnits(text, unit), size);
        ASSERT_EQ(LeftText(text, count, unit), Join(begin, begin + std::min(count, size)));
        ASSERT_EQ(RightText(text, count, unit), Join(end - std::min(count, size), end));
        ASSERT_EQ(MiddleText(text, start, count, unit), Join(begin + from, begin + to));
        ASSERT_EQ(ReplaceText(text, start, count, search, unit),
                  Join(begin, begin + from) + search + Join(begin + to, end));

        const auto found = std::search(begin + from, end, wanted.begin(), wanted.end());
        ASSERT_EQ(FindText(text, search, start, unit), found == end ? -1 : found - begin);
        if (wanted.empty()) continue;
        const auto field = std::search(begin, end, wanted.begin(), wanted.end());
        ASSERT_EQ(TextField(whole, search, 0), Join(begin, field));
        const auto second = field == end ? end : field + std::ssize(wanted);
        ASSERT_EQ(TextField(whole, search, 1),
                  Join(second, std::search(second, end, wanted.begin(), wanted.end())));
    }
}

TEST(TextFunctions, LongTextsHaveTheSamePlacesWhenTheyAreKnown) {
    std::mt19937 random(2);
    CountedTexts known;
    std::vector<OzrData> texts;
    for (const size_t most : {0u, 300u, 3000u, 3000u, 3000u, 3000u}) {
        const Characters characters = RandomText(random, most);
        texts.push_back(OzrData::OfText(Join(characters.begin(), characters.end())));
    }
    texts.push_back(OzrData::OfText(std::string(1000, 'a')));
    for (int i = 0; i < 5'000; i++) {
        const OzrData& text = texts[random() % texts.size()];
        const CountedText plain(text.Text()), quick = known.Of(text);
        const auto units = static_cast<int>(random() % 5000) - 100;
        for (const TextUnit unit : {TextUnit::Character, TextUnit::Byte}) {
            const size_t place = plain.PlaceBehind(units, unit);
            ASSERT_EQ(quick.PlaceBehind(units, unit), place);
            ASSERT_EQ(quick.CountBefore(place, unit), plain.CountBefore(place, unit));
            ASSERT_EQ(quick.Count(unit), plain.Count(unit));
        }
    }
}

TEST(TextFunctions, WidthsLeadBackToEachOther) {
    std::string single;
    for (int c = ' '; c <= '~'; c++) single += static_cast<char>(c);
    for (int c = 0xA1; c <= 0xDF; c++) single += static_cast<char>(c);
    const std::string full = FullWidthText(single, false);
    EXPECT_EQ(full.size(), 2 * single.size());
    EXPECT_EQ(HalfWidthText(full, true), single);
    // What has no other form stays: control characters, half a character at the end.
    EXPECT_EQ(FullWidthText("\n\x83", true), "\n\x83");
    EXPECT_EQ(FullWidthText("\x83 x", true), "?\x81\x40\x82\x98");
    EXPECT_EQ(HalfWidthText("\x88\x9F\x83", true), "\x88\x9F\x83");
}
