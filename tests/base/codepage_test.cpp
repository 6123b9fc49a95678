#include "platform/base/text/codepage.h"

#include <gtest/gtest.h>

using namespace std::string_literals;

namespace {

TEST(CodePage, EveryAssignedCharacterSurvivesTheWayToUnicodeAndBack) {
    int assigned = 0;
    for (int code = 0; code < 0x10000; ++code) {
        const bool isDouble = plat::IsLeadByte(static_cast<unsigned char>(code >> 8)) &&
                              plat::IsTrailByte(static_cast<unsigned char>(code));
        if (code > 0xFF ? !isDouble : plat::IsLeadByte(static_cast<unsigned char>(code))) continue;
        std::string bytes(1, static_cast<char>(code));
        if (code > 0xFF) bytes.insert(0, 1, static_cast<char>(code >> 8));
        std::u16string wide = plat::FromNarrow(bytes);
        ASSERT_EQ(wide.size(), 1u) << code;
        if (wide == u"\uFFFD") continue;
        ++assigned;
        // A few characters have two or three codes, so compare the characters.
        std::optional<std::string> back = plat::ToNarrowExact(wide);
        ASSERT_TRUE(back) << code;
        ASSERT_EQ(plat::FromNarrow(*back), wide) << code;
        if (code <= 0xFF) {
            ASSERT_EQ(*back, bytes);
        }
    }
    const int singleBytes = 196, standard = 6879, rowThirteen = 83, selected = 374, extensions = 388,
              users = 1880;
    EXPECT_EQ(assigned, singleBytes + standard + rowThirteen + selected + extensions + users);
}

TEST(CodePage, TurnsWhatItLacksIntoSomethingSimilarOrAQuestionMark) {
    const std::pair<std::u16string, std::string> cases[] = {
        {u"Café Ångström ©", "Cafe Angstrom c"},
        {u"¥〜−‖—", "\\\x81\x60\x81\x7C\x81\x61\x81\x5C"},
        {u"µ·", "\x83\xCA\x81\x45"},
        {u"한🙂x", "??x"},
        {u"\xD83D!", "?!"},
    };
    for (const auto& [wide, narrow] : cases) {
        EXPECT_EQ(plat::ToNarrow(wide), narrow);
        EXPECT_FALSE(plat::ToNarrowExact(wide)) << narrow;
    }
    EXPECT_EQ(plat::ToNarrowExact(u"表示 ｱ\\"), "\x95\x5C\x8E\xA6 \xB1\\");
}

TEST(CodePage, KeepsZeroBytesAndWhatStandsBehindHalfACharacter) {
    EXPECT_EQ(plat::FromNarrow("a\0b"s), u"a\0b"s);
    EXPECT_EQ(plat::ToNarrow(u"a\0あ"s), "a\0\x82\xA0"s);
    EXPECT_EQ(plat::FromNarrow("abcdefgh\x82\x20z\x82"), u"abcdefgh\uFFFD z\uFFFD");
}

TEST(CodePage, ReadsAndWritesUtf8) {
    const std::u16string wide = u"ASCII for a while, é あ 🙂\0."s;
    EXPECT_EQ(plat::WideFromUtf8(plat::Utf8FromWide(wide)), wide);
    EXPECT_EQ(plat::Utf8FromWide(u"é あ 🙂\xDC00"), "\xC3\xA9 \xE3\x81\x82 \xF0\x9F\x99\x82\xEF\xBF\xBD");
    EXPECT_EQ(plat::NarrowFromUtf8("表"), "\x95\x5C");
    EXPECT_EQ(plat::Utf8FromNarrow("\x95\x5C"), "表");

    const std::pair<std::string, std::u16string> wrong[] = {
        {"a\x80z", u"a\uFFFDz"},                           // continuation alone
        {"\xC0\xAF", u"\uFFFD\uFFFD"},                     // overlong
        {"\xED\xA0\x80", u"\uFFFD\uFFFD\uFFFD"},           // surrogate
        {"\xF4\x90\x80\x80", u"\uFFFD\uFFFD\uFFFD\uFFFD"}, // beyond Unicode
        {"\xE3\x81", u"\uFFFD"},                           // cut short
        {"\xE3\x81x", u"\uFFFDx"},
    };
    for (const auto& [utf8, expected] : wrong) {
        EXPECT_FALSE(plat::IsValidUtf8(utf8));
        EXPECT_EQ(plat::WideFromUtf8(utf8), expected);
    }
    EXPECT_TRUE(plat::IsValidUtf8("twelve bytes and あ\xEF\xBF\xBD"));
}

TEST(CodePage, ConvertsOtherCodePages) {
    const std::tuple<int, std::u16string, std::string> cases[] = {
        {932, u"あ", "\x82\xA0"},
        {0, u"あ", "\x82\xA0"},
        {65001, u"あ", "\xE3\x81\x82"},
        {1200, u"aあ", "a\0\x42\x30"s},
        {1252, u"é€", "\xE9\x80"},
        {20932, u"あ～①", "\xA4\xA2\xA1\xC1\xAD\xA1"},
        {50220, u"あa", "\x1B$B$\"\x1B(Ba"},
        {50220, u"あ", "\x1B$B$\"\x1B(B"},
        {936, u"中", "\xD6\xD0"},
    };
    for (const auto& [page, wide, bytes] : cases) EXPECT_EQ(plat::FromCodePage(bytes, page), wide) << page;
    EXPECT_EQ(plat::FromCodePage("a\xFF\xA4\xA2\xA4", 51932), u"a\uFFFDあ\uFFFD");
    EXPECT_EQ(plat::FromCodePage(std::string(10000, '\xE9'), 1252), std::u16string(10000, u'é'));
    EXPECT_FALSE(plat::FromCodePage("a", 77777));
}

} // namespace
