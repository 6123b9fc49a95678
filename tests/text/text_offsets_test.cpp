#include "engine/text/text_offsets.h"

#include "platform/base/text/codepage.h"

#include <gtest/gtest.h>

namespace {

TEST(TextOffsets, MapsEveryCharacterOfALongText) {
    std::u16string text;
    for (int line = 1; line <= 50; ++line) text += u"ab あé🙂ｱ\r\n\n\r";
    const TextOffsets offsets = TextOffsets::OfWide(text);
    size_t line = 1, column = 1;
    for (size_t at = 0; at < text.size(); ++at) {
        const std::u16string before = text.substr(0, at);
        if ((text[at] & 0xFC00) == 0xDC00) {
            EXPECT_EQ(offsets.AtWide(at).wide, at - 1) << "the middle of a character";
            ++column;
            continue;
        }
        const TextPlace place = offsets.AtWide(at);
        ASSERT_EQ(place.wide, at);
        ASSERT_EQ(place.narrow, plat::ToNarrow(before).size());
        ASSERT_EQ(place.utf8, plat::Utf8FromWide(before).size());
        ASSERT_EQ(place.line, line);
        ASSERT_EQ(place.column, column);
        ASSERT_EQ(offsets.AtUtf8(place.utf8).wide, at);
        ASSERT_EQ(offsets.AtNarrow(place.narrow).wide, at);
        bool ends = text[at] == u'\n' || (text[at] == u'\r' && text[at + 1] != u'\n');
        line += ends;
        column = ends ? 1 : column + 1;
    }
}

TEST(TextOffsets, CountsTheBytesOfTheTextItWasMadeFrom) {
    const TextOffsets narrow = TextOffsets::OfNarrow("\x82\x40"
                                                     "a"); // two bytes that stand for no character
    EXPECT_EQ(narrow.AtNarrow(2).wide, 1u);
    EXPECT_EQ(narrow.AtNarrow(2).utf8, 3u);
    const TextOffsets utf8 = TextOffsets::OfUtf8("\xE3\x81"
                                                 "a");
    EXPECT_EQ(utf8.AtUtf8(2).wide, 1u);
    EXPECT_EQ(utf8.AtUtf8(99).utf8, 3u) << "the end";
    EXPECT_EQ(TextOffsets::OfWide(u"").AtWide(5).line, 1u);
}

} // namespace
