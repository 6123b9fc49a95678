#include "device/shell/input_rest.h"
#include "device/shell/key_places.h"
#include "platform/ui/window/input.h"

#include <gtest/gtest.h>
#include <string>
#include <vector>

using plat::InputTime, plat::Rhythm;

namespace {

InputTime At(int time) {
    return {static_cast<uint64_t>(time), time};
}

// A key that comes to a window and is delivered at once, or what happens to places.
enum What {
    Key,
    BoxKey,
    OpensCalled,
    OpensAsked,
    OpensUnawares,
    OpensUnasked,
    Seen,
    GetsKeyboard,
    LetterAnswers,
    Closes,
    ClosesUnasked,
    TakenAway
};
struct Event {
    int time;
    What what;
    int key = 0;
    KeyPlaces::Place window = 1;
};
struct Case {
    const char* name;
    std::vector<Event> events;
    const char* taken; // of the keys: those that have arrived
};

const Case cases[] = {
    {"a code that opens a dialog",
     {{1000, Key, 'A'}, {1005, OpensAsked}, {1010, Key, 'B', 2}, {1100, Key, 'C', 2}},
     "AC"},
    {"a word, and a box that comes unasked",
     {{1000, Key, 'A'},
      {1100, OpensUnasked},
      {1300, BoxKey, 'B', 9},
      {1650, BoxKey, 'C', 9},
      {2100, BoxKey, 'D', 9}},
     "AD"},
    {"a box that comes unasked, and is shown late",
     {{1000, OpensUnasked}, {1300, Seen}, {1500, BoxKey, 'A', 9}, {2000, BoxKey, 'B', 9}},
     "B"},
    {"the word goes on when that box has closed",
     {{1000, Key, 'A'},
      {1100, OpensUnasked},
      {1300, BoxKey, 'B', 9},
      {1600, Closes},
      {1720, Key, 'C'},
      {1840, Key, 'D'}},
     "ACD"},
    {"the answer to a box begins a code",
     {{1000, OpensAsked},
      {2000, BoxKey, 'Y', 9},
      {2055, LetterAnswers},
      {2056, Closes},
      {2005, Key, 'B'}, // heard late
      {2100, Key, 'C'}},
     "YC"},
    {"a number right behind the letter that has answered a box",
     {{1000, OpensAsked},
      {2000, BoxKey, 'Y', 9},
      {2055, LetterAnswers},
      {2056, Closes},
      {2070, GetsKeyboard},
      {2080, Key, '1'},
      {2160, Key, '2'}},
     "Y12"},
    {"a number that begins while the letter still answers",
     {{1000, OpensAsked},
      {2000, BoxKey, 'Y', 9},
      {2053, BoxKey, '1', 9},
      {2054, Closes},
      {2070, GetsKeyboard},
      {2160, Key, '2'},
      {2260, Key, '3'}},
     "Y1"},
    {"a number right behind the Enter that has answered a box",
     {{1000, OpensAsked},
      {2000, BoxKey, 13, 9},
      {2010, Closes},
      {2030, GetsKeyboard},
      {2045, Key, '1'},
      {2105, Key, '2'}},
     "\r12"},
    {"a quick number, and a dialog that opens in its middle",
     {{1000, Key, plat::VK_F1 + 8},
      {1045, Key, '1'},
      {1090, Key, '2'},
      {1095, OpensUnawares},
      {1141, Key, '3', 2},
      {1186, Key, '4', 2},
      {1700, Key, '5', 2}},
     "x125"},
    {"a dialog closes in the middle of a code",
     {{1000, Key, '4', 2}, {1005, Closes}, {1010, Key, '9'}, {1015, Key, 13}, {1020, Key, '5'}},
     "45"},
    {"the rest of a code that has lost letters is heard late",
     {{900, Key, 'A'},
      {1000, OpensUnasked},
      {1010, Key, '4', 2},
      {1450, Closes},
      {1015, Key, '9'},
      {1020, Key, 13},
      {1500, Key, '5'}},
     "A5"},
    {"a word, and a dialog that closes unasked",
     {{1000, Key, 'A', 2}, {1050, TakenAway}, {1051, ClosesUnasked}, {1200, Key, 'B'}, {1700, Key, 'C'}},
     "AC"},
    {"codes, and a dialog that comes and goes unasked",
     {{1000, Key, '3'},
      {1003, OpensUnasked},
      {1200, Key, '4', 2},
      {1203, Key, '9', 2},
      {1206, Key, 13, 2},
      {1400, Key, '5', 2},
      {1403, Key, '0', 2},
      {1404, ClosesUnasked},
      {1406, Key, 13},
      {1600, Key, '6'},
      {1603, Key, '1'}},
     "361"},
    {"a word, and the same dialog",
     {{1000, Key, 'A'},
      {1003, OpensUnasked},
      {1200, Key, 'B', 2},
      {1320, Key, 13, 2},
      {1400, ClosesUnasked},
      {1440, Key, 'C'},
      {1560, Key, 13},
      {2000, Key, 'D'}},
     "AD"},
    {"a dialog that opens while a word is typed on",
     {{1000, Key, 'A'}, {1100, Key, 'B'}, {1150, OpensUnawares}, {1200, Key, 'C', 2}, {1700, Key, 'D', 2}},
     "ABD"},
    {"the same, and codes",
     {{1000, Key, 'A'}, {1003, OpensUnawares}, {1006, Key, 'B', 2}, {1200, Key, 'C', 2}, {1203, Key, 'D', 2}},
     "ACD"},
    {"a number for the dialog that F8 has opened",
     {{1000, Key, plat::VK_F1 + 7},
      {1060, OpensCalled},
      {1070, GetsKeyboard},
      {1080, Key, '1', 2},
      {1160, Key, '2', 2}},
     "w12"},
    {"the Enter of a code opens a dialog, and the next code comes at once",
     {{1000, Key, '4'},
      {1005, Key, 13},
      {1010, OpensCalled},
      {1070, GetsKeyboard},
      {1080, Key, '5', 2},
      {1085, Key, '6', 2},
      {1200, Key, '7', 2}},
     "4\r7"},
    {"a letter opens a dialog, and a word goes on",
     {{1000, Key, 'A'}, {1060, OpensCalled}, {1070, GetsKeyboard}, {1080, Key, 'B', 2}, {1180, Key, 'C', 2}},
     "A"},
    {"a word with a capital, long after a box",
     {{1000, Key, 'a'},
      {2000, OpensAsked},
      {3000, Closes},
      {9000, Key, plat::VK_SHIFT},
      {9090, Key, 'S'},
      {9210, Key, 'o'}},
     "a\x10So"},
    {"a field goes while somebody types",
     {{1000, Key, 'A'}, {1050, TakenAway}, {1200, Key, 'B'}, {1700, Key, 'C'}},
     "AC"},
};

} // namespace

TEST(KeyPlaces, TakeCodesWholeOrNotAtAll) {
    for (const Case& each : cases) {
        Rhythm rhythm;
        KeyPlaces places;
        std::string taken;
        for (const auto& [time, what, key, window] : each.events) {
            if (what >= OpensCalled && what <= OpensUnasked)
                places.OnOpened(static_cast<KeyPlaces::Opening>(what - OpensCalled), At(time));
            if (what == Closes || what == ClosesUnasked) places.OnClosed(what == ClosesUnasked, At(time));
            if (what == Seen) places.OnSeen(At(time));
            if (what == GetsKeyboard) places.OnKeyboardGiven(At(time));
            if (what == LetterAnswers) places.OnLetterAnswers();
            if (what == TakenAway) places.OnTakenAway();
            if (what > BoxKey) continue;
            const plat::Stroke stroke = rhythm.OnPress(key, At(time));
            const KeyPlaces::Key now{stroke, At(time), rhythm.Code(), plat::EndsCode(key),
                                     key == plat::VK_SHIFT};
            if (!places.Admits(now) || !places.MayEnter(now, window)) continue;
            what == Key ? places.Enter(now, window, window) : places.EnterBox(now, window);
            taken += static_cast<char>(key);
        }
        EXPECT_EQ(taken, each.taken) << each.name;
    }
}

// Else the rest of a code would arrive whose first letters were dropped.
TEST(KeyPlaces, AreNotEnteredByShift) {
    KeyPlaces places;
    places.Enter({plat::Stroke::Letter, At(1000), 5, false, true}, 1, 1);
    EXPECT_FALSE(places.HasBegun(5));
    places.Enter({plat::Stroke::Letter, At(1005), 5}, 1, 1);
    EXPECT_TRUE(places.HasBegun(5));
}

TEST(KeyPlaces, LoseNoTapOfSomebodyWhoWorksFast) {
    KeyPlaces places;
    const auto taps = [&](int time, KeyPlaces::Place window, bool isInBox = false, bool isDouble = true) {
        return places.AdmitsTap({window, isInBox, isDouble, true, At(time)});
    };
    EXPECT_TRUE(taps(1000, 1));
    places.OnOpened(KeyPlaces::Opening::Called, At(1020));
    EXPECT_FALSE(taps(1150, 2)); // a double tap
    EXPECT_TRUE(taps(1300, 2));
    places.OnClosed(false, At(1320));
    EXPECT_FALSE(taps(1450, 1));
    EXPECT_TRUE(taps(1500, 1)); // an article in the same place, and the next
    EXPECT_TRUE(taps(1600, 1));
    places.OnOpened(KeyPlaces::Opening::Asked, At(1620));
    EXPECT_FALSE(taps(1700, 3, true, false)); // a finger that has rolled
    EXPECT_FALSE(taps(1900, 3, true));
    EXPECT_TRUE(taps(1950, 3, true, false));
    places.OnOpened(KeyPlaces::Opening::Unasked, At(2000));
    EXPECT_FALSE(taps(2150, 4)); // articles, while a dialog comes by itself
    EXPECT_FALSE(taps(2350, 4));
    EXPECT_FALSE(places.AdmitsTap({4, false, false, false, At(2390)})); // the first one, for the form below
    EXPECT_TRUE(taps(2450, 4));
}

TEST(InputRest, LetsTheNextKeyGoWhenAllIsDone) {
    InputRest rest;
    rest.OnInput();
    EXPECT_FALSE(rest.LetsNextGo({false, 6, 1010}));
    EXPECT_FALSE(rest.LetsNextGo({false, 7, 9000}));  // one long script
    EXPECT_TRUE(rest.LetsNextGo({false, 200, 9001})); // or one that never rests
    EXPECT_TRUE(rest.LetsNextGo({true, 201, 9002}));
}
