#include "device/shell/late_keys.h"
#include "platform/ui/window/input.h"

#include <gtest/gtest.h>
#include <map>
#include <string>
#include <utility>

using plat::Input;

namespace {

const std::map<char, int> keys = {{'\r', plat::VK_RETURN}, {'\t', plat::VK_TAB},  {'\b', plat::VK_BACK},
                                  {'<', plat::VK_LEFT},    {'^', plat::VK_SHIFT}, {'F', plat::VK_F1 + 1},
                                  {'!', plat::VK_ESCAPE},  {'P', plat::VK_PRIOR}};

Input KeyOf(char letter, uint64_t code) {
    Input key = Input::Of(Input::KeyDown);
    const auto named = keys.find(letter);
    key.virtualKey = named == keys.end() ? letter : named->second;
    if (named == keys.end() || letter < ' ') key.characters = {static_cast<char16_t>(letter)};
    key.code = code;
    return key;
}

} // namespace

TEST(LateKeys, WaitWhenTheyAreText) {
    struct Typed {
        const char* keys;
        LateKeys::Handler handler; // that is long at work then
    };
    const std::pair<std::vector<Typed>, const char*> cases[] = {
        {{{"a^b<\b\tc\r", 1}}, "a^b<\b\tc\r"},
        {{{"ab\r\rcd", 1}, {"e", 2}}, "ab\re"}, // the second Enter was meant for something else
        {{{"ab", 0}, {"\rc", 1}}, "ab\rc"},
        {{{"\rab", 1}}, ""},
        {{{"aFb", 1}, {"c", 0}}, "ac"},
        {{{"a!b", 1}, {"Pc", 2}, {"P", 0}}, "aPcP"},
    };
    for (const auto& [events, admitted] : cases) {
        LateKeys late;
        std::string taken;
        uint64_t code = 0;
        for (const Typed& each : events)
            for (const char letter : std::string(each.keys)) {
                if (late.Admits(KeyOf(letter, ++code), each.handler, {}))
                    taken += letter;
                else
                    late.Refuse(each.handler);
            }
        EXPECT_EQ(taken, admitted) << events[0].keys;
    }
}

TEST(LateKeys, KnowCodesAndWhatCameInTime) {
    LateKeys late;
    EXPECT_TRUE(late.Admits(KeyOf('1', 1), 0, {}));
    for (const char digit : {'2', '3'}) {
        Input key = KeyOf(digit, 2);
        if (digit == '3') key.stroke = plat::Stroke::Letter;
        EXPECT_TRUE(late.Admits(key, 7, {5}));
    }
    EXPECT_TRUE(late.Admits(KeyOf('4', 3), 7, {6}));
    EXPECT_EQ(late.Find(1), nullptr);
    for (const uint64_t code : {2, 3}) {
        const LateKeys::Key* stroke = late.Find(code);
        ASSERT_TRUE(stroke);
        EXPECT_EQ(stroke->isCode, code == 2);
        EXPECT_EQ(stroke->before.ofFocus, code + 3);
    }
}
