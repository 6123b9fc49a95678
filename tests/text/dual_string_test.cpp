#include "engine/text/dual_string.h"

#include <functional>
#include <gtest/gtest.h>

#include <thread>
#include <vector>

using Encoding = DualString::Encoding;

namespace {

const std::string hyou = "\x95\x5C"; // 表, whose second byte is a backslash

TEST(DualString, IsEmptyWithAndWithoutAWideBuffer) {
    const DualString none, noText(static_cast<const char*>(nullptr)), wide(u"");
    for (const DualString& text : {std::cref(none), std::cref(noText), std::cref(wide)}) {
        EXPECT_TRUE(text.IsEmpty());
        EXPECT_EQ(text, "");
        EXPECT_EQ(text.GetMultiByte(), "");
        EXPECT_EQ(text.GetWide(), u"");
    }
    EXPECT_TRUE(wide.IsWide());
    EXPECT_FALSE(DualString(wide).IsWide()) << "a copy of an empty text has no buffer";
    DualString assigned(u"text");
    assigned = u"";
    EXPECT_FALSE(assigned.IsWide());
}

TEST(DualString, BecomesWideWithTheFirstWideTextAndStaysSo) {
    DualString text("ab");
    text.Append(u'x');
    EXPECT_TRUE(text.IsWide());
    text.Append("c" + hyou);
    text.Append(' ');
    text.Append('\xB1');
    text.Append('\x95'); // half a character
    EXPECT_EQ(text.GetWide(), u"abxc表 ｱ");
    EXPECT_EQ(text.GetMultiByte(), "abxc" + hyou + " \xB1");
    text.Insert(2, "\x82\xA0");
    text.Append(text);
    EXPECT_EQ(text.GetWide(), u"abあxc表 ｱabあxc表 ｱ");
    text.Assign('a');
    EXPECT_FALSE(text.IsWide());
    EXPECT_EQ(text, "a");
}

TEST(DualString, SharesItsTextUntilOneCopyChanges) {
    DualString first("text"), second = first;
    EXPECT_EQ(&first.GetMultiByte(), &second.GetMultiByte());
    EXPECT_EQ(&first.GetWide(), &second.GetWide());
    first.Insert(0, "a ");
    EXPECT_EQ(first.GetWide(), u"a text");
    EXPECT_EQ(second.GetWide(), u"text");
    second = first;
    second.SetLength(3, Encoding::MultiByte);
    second.MultiByteText()[2] = '!';
    EXPECT_EQ(second.GetWide(), u"a !");
    EXPECT_EQ(second.WideText(), nullptr);
    EXPECT_EQ(first.Concat(u"s"), u"a texts");
    EXPECT_EQ(first, "a text");
    first.Empty();
    EXPECT_TRUE(first.IsEmpty());
}

TEST(DualString, ComparesByUnsignedBytesOrWideUnits) {
    EXPECT_LT(DualString(u"abc"), "abe");
    EXPECT_GT(DualString("\x82\xA0"), "a");
    EXPECT_EQ(DualString(hyou), u"表");
    EXPECT_NE(DualString("a"), std::string("A"));
    EXPECT_GE(DualString("ab"), std::u16string(u"a"));
}

TEST(DualString, ReadsSingleCharactersOfWideTextsOnly) {
    const DualString wide(u"abc");
    EXPECT_EQ(wide.GetAt(1), u'b');
    EXPECT_EQ(wide.GetAt(3), 0);
    EXPECT_THROW(wide.GetAt(4), bad_index);
    EXPECT_THROW(wide.GetAt(-1), bad_index);
    EXPECT_THROW(DualString().GetAt(0), bad_index);
    EXPECT_THROW(DualString("abc").GetAt(0), bad_encoding);
}

TEST(DualString, CutsAndFinds) {
    EXPECT_EQ(DualString("abcd").Mid(2, 100), "cd");
    EXPECT_TRUE(DualString("abcd").Mid(4, 1).IsEmpty());
    EXPECT_TRUE(DualString("abcd").Mid(-1, 2).IsEmpty());

    const DualString narrow(hyou + "a\\" + hyou), wide(u"表a\\表");
    EXPECT_EQ(DualString(hyou).Find('\\'), -1);
    EXPECT_EQ(narrow.Find('\\'), 3);
    EXPECT_EQ(narrow.Find('\x95'), -1);
    EXPECT_EQ(narrow.Find(u'\\'), 3);
    EXPECT_EQ(narrow.Find(u'表'), -1) << "only single bytes are searched this way";
    EXPECT_EQ(narrow.Find(u"表", 1), -1 + 5);
    EXPECT_EQ(narrow.Find(""), -1);
    EXPECT_EQ(wide.Find('\\'), 2);
    EXPECT_EQ(wide.Find(u'表', 1), 3);
    EXPECT_EQ(wide.Find(hyou, 1), 3);
    EXPECT_EQ(wide.Find("b"), -1);
}

TEST(DualString, ReplacesWholeCharacters) {
    const DualString text(hyou + "\\a\\");
    EXPECT_EQ(text.Replace("\\", "/").GetMultiByte(), hyou + "/a/");
    EXPECT_FALSE(text.Replace("\\", "/").IsWide());
    EXPECT_EQ(text.Replace(u"表\\", u"é"), u"éa\\");
}

TEST(DualString, GivesTokensOneAfterTheOther) {
    for (const DualString& text : {DualString(",,ab,c"), DualString(u",,ab,c")}) {
        DualString token("untouched");
        EXPECT_EQ(text.Tokenize(6, ",", token), -1);
        EXPECT_EQ(token, "untouched");
        EXPECT_EQ(text.Tokenize(0, ",", token), 4);
        EXPECT_EQ(token, "ab");
        EXPECT_EQ(text.Tokenize(5, ",", token), 6);
        EXPECT_EQ(token, "c");
        EXPECT_EQ(text.Tokenize(0, u",abc", token), 6);
        EXPECT_TRUE(token.IsEmpty());
    }
    DualString token;
    EXPECT_EQ(DualString("a" + hyou + "b\\").Tokenize(0, "\\", token), 4);
}

TEST(DualString, LetsThreadsConvertOneSharedTextAtOnce) {
    const DualString shared("\x82\xA0");
    std::vector<std::thread> threads;
    for (int thread = 0; thread < 8; ++thread) {
        threads.emplace_back([copy = shared]() mutable {
            for (int round = 0; round < 1000; ++round) {
                DualString own = copy;
                ASSERT_EQ(own.GetWide(), u"あ");
                own.Append('x');
                ASSERT_EQ(own.GetWide(), u"あx");
            }
        });
    }
    for (std::thread& thread : threads) thread.join();
}

} // namespace
