#include "platform/ui/window/rhythm.h"

#include "platform/ui/window/input.h"

#include <gtest/gtest.h>
#include <string>
#include <vector>

using namespace plat;

namespace {

struct Event {
    int time;
    int key; // negative: it goes up; 0: a word of an input method
    bool isRepeat = false;
};

struct Case {
    const char* name;
    std::vector<Event> events;
    const char* strokes; // Key, Letter, Held, Word
    int codes;
    bool isOpen = false; // right after the last one
};

const Case cases[] = {
    {"a person's word", {{1000, 'A'}, {1080, -'A'}, {1120, 'B'}, {1240, 'C'}}, "KKK", 3, true},
    {"codes of a reader",
     {{1000, '4'}, {1003, '9'}, {1006, VK_RETURN}, {1009, '5'}, {1012, '1'}, {1015, VK_TAB}},
     "KLLLLL",
     2},
    {"a pause ends a code", {{1000, '4'}, {1050, '9'}, {1101, '5'}}, "KLK", 2, true},
    {"a command before a code, and behind one",
     {{1000, VK_F1 + 11}, {1040, '4'}, {1043, '9'}, {1046, VK_ESCAPE}, {1080, '5'}},
     "KLLLL",
     3,
     true},
    {"two zeros of a reader, which the desktop takes for a held key",
     {{1000, '0'}, {1000, -'0'}, {1000, '0', true}, {1001, -'0'}, {1001, '0', true}},
     "KLL",
     1,
     true},
    {"a held key goes up and down again",
     {{1000, 'A'}, {1500, -'A'}, {1500, 'A'}, {1530, -'A'}, {1531, 'A'}, {1900, -'A'}, {1950, 'A'}},
     "KHHK",
     2,
     true},
    {"or only down", {{1000, 'A'}, {1500, 'A', true}, {1530, 'A', true}}, "KHH", 1},
    {"the same key twice, quickly", {{1000, VK_RETURN}, {1190, -VK_RETURN}, {1240, VK_RETURN}}, "KK", 2},
    {"another key while one is held", {{1000, 'A'}, {1500, 'A', true}, {1510, 'B'}}, "KHL", 2, true},
    {"the same letter, behind the release of Shift",
     {{1000, 'A'}, {1080, -'A'}, {1500, -VK_SHIFT}, {1500, 'A'}},
     "KK",
     2,
     true},
    {"a word between two letters", {{1000, 'A'}, {1010, 0}, {1020, 'B'}}, "KWL", 3, true},
};

InputTime At(int time) {
    return {static_cast<uint64_t>(time), time + 70}; // heard of it late
}

} // namespace

TEST(Rhythm, TellsPeopleReadersAndHeldKeysApart) {
    for (const Case& each : cases) {
        Rhythm rhythm;
        std::string strokes;
        for (const auto& [time, key, isRepeat] : each.events) {
            if (key < 0) rhythm.OnRelease(-key, At(time));
            if (key == 0) rhythm.OnWord(At(time));
            if (key > 0) strokes += "KLHW"[static_cast<int>(rhythm.OnPress(key, At(time), isRepeat))];
            if (key == 0) strokes += 'W';
        }
        EXPECT_EQ(strokes, each.strokes) << each.name;
        EXPECT_EQ(rhythm.Code(), static_cast<uint64_t>(each.codes)) << each.name;
        const int last = each.events.back().time;
        EXPECT_EQ(rhythm.IsCodeOpen(At(last)), each.isOpen) << each.name;
        EXPECT_FALSE(rhythm.IsCodeOpen(At(last + gapInCode + 1))) << each.name;
    }
}

// With an input method, times are those at which the program hears of a key.
TEST(Rhythm, DoesWithoutStamps) {
    Rhythm rhythm;
    const auto at = [](int64_t time) { return InputTime{0, time}; };
    EXPECT_EQ(rhythm.OnPress('A', at(1000)), Stroke::Key);
    rhythm.OnRelease('A', at(1500));
    EXPECT_EQ(rhythm.OnPress('A', at(1530)), Stroke::Held);
    EXPECT_EQ(rhythm.OnPress('B', {5, 1550}), Stroke::Letter);
}

// The desktop's stamps have 32 bits.
TEST(Rhythm, TakesEveryRestForAPause) {
    constexpr int64_t day = 86'400'000, start = 3'000'000'000;
    const auto at = [](int64_t time) { return InputTime{static_cast<uint32_t>(time), time + 70}; };
    for (const int64_t rest :
         {day / 2, 24 * day, 25 * day, 49 * day, int64_t{1} << 32, 80 * day, 1000 * day}) {
        EXPECT_EQ(at(start + rest).MillisecondsAfter(at(start)), rest);
        EXPECT_EQ(at(start).MillisecondsAfter(at(start + rest)), -rest);
        EXPECT_FALSE(AwaitedPause(at(start)).Drops(at(start + rest))) << rest;
        Rhythm rhythm;
        rhythm.OnPress('4', at(start));
        EXPECT_EQ(rhythm.OnPress('9', at(start + rest)), Stroke::Key) << rest;
    }
}

TEST(Rhythm, AwaitsAPause) {
    AwaitedPause pause(At(1000));
    const std::pair<int, bool> presses[] = {{1100, true}, {1500, true}, {1901, false}, {1902, false}};
    for (const auto& [time, isDropped] : presses) EXPECT_EQ(pause.Drops(At(time)), isDropped) << time;
    EXPECT_FALSE(AwaitedPause().Drops(At(1)));
}
