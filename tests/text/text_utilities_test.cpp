#include "engine/text/base64.h"
#include "engine/text/escapes.h"
#include "engine/text/ignore_case.h"
#include "engine/text/path_text.h"
#include "engine/text/url_text.h"

#include <gtest/gtest.h>

#include <random>

using namespace std::string_literals;

namespace {

const std::string hyou = "\x95\x5C"; // 表, whose second byte is a backslash

TEST(UrlText, EscapesByTheKindOfTheText) {
    const std::string safe = "Az09$-_.!*'(),\"~^|`[]{}";
    EXPECT_EQ(UrlEncode(safe), safe);
    EXPECT_EQ(UrlEncode("a b/c%+"), "a%20b/c%25%2b");
    EXPECT_EQ(UrlEncode("a b/c", true), "a%20b%2fc");
    EXPECT_EQ(UrlEncode("\x82\xA0" + hyou + "\x82"), "%82%a0%95%5c%82");
    EXPECT_EQ(UrlEncode("\x82\xA0\xB1", false, UrlUtf8Mode::On), "%e3%81%82%ef%bd%b1");
    EXPECT_EQ(UrlEncode(u"あ/"), "%e3%81%82/");
    EXPECT_EQ(UrlEncode("\xE6\x96\x87/caf\xE9/a"), "%e6%96%87/caf%e9/a"); // folders in UTF-8 and Latin-1
}

TEST(UrlText, DecodesWhatAreEscapesAndKeepsTheRest) {
    EXPECT_EQ(UrlDecode("%41%4+%zz%"), "A%4+%zz%");
    EXPECT_EQ(UrlDecode("%82%A0").GetMultiByte(), "\x82\xA0");
    EXPECT_EQ(UrlDecode("a%00b"), "a");
    DualString wide = UrlDecode("%e3%81%82", UrlUtf8Mode::On);
    EXPECT_TRUE(wide.IsWide());
    EXPECT_EQ(wide, u"あ");
    EXPECT_EQ(UrlDecode(hyou + "%e3%81%82\xB1", UrlUtf8Mode::On), u"表あｱ");
}

TEST(Base64, WritesGroupsAndLines) {
    const std::tuple<std::string, size_t, std::string> cases[] = {
        {"", 1, ""},
        {"abcd", 0, "YWJjZA=="},
        {"abc", 1, "YWJj\r\n"},
        {"abcd", 1, "YWJj\r\nZA==\r\n"},
        {"abcdef", 18, "YWJjZGVm"},
        {"ab", 18, "YWI=\r\n"},
    };
    for (const auto& [bytes, groups, text] : cases) EXPECT_EQ(Base64Encode(bytes, groups), text);
}

TEST(Base64, ReadsBackWhatItWroteAndRefusesOtherText) {
    std::mt19937 random(1);
    std::string bytes;
    for (int size = 0; size < 200; ++size) {
        ASSERT_EQ(Base64Decode(Base64Encode(bytes, size % 5)), bytes);
        bytes += static_cast<char>(random());
    }
    EXPECT_EQ(Base64Decode("YWJj\r\nZA==rest"), "abcd");
    EXPECT_EQ(Base64Decode("YWJj===="), "abc");
    for (const char* wrong : {"Y===", "YW", "YQ=", "YW J", "YWJj\xE3", "YQ=!"})
        EXPECT_FALSE(Base64Decode(wrong)) << wrong;
}

TEST(Escapes, LeaveSecondBytesAlone) {
    EXPECT_EQ(XmlEscapeText("x<y & 'z' > \""), "x&lt;y &amp; 'z' &gt; &quot;");
    EXPECT_EQ(XmlEscapeText("\x82<\x82"), "\x82&lt;\x82");
    EXPECT_EQ(XmlEscapeText("\x82<", true), "\x82&lt;");
    EXPECT_EQ(XmlUnescapeText("&lt;&gt;&amp;lt;&quot;&apos;&#65;&"), "<>&lt;\"&apos;&#65;&");

    const std::string plain = hyou + "\\\"" + hyou, escaped = hyou + "\\\\\\\"" + hyou;
    EXPECT_EQ(EscapeQuotesAndBackslashes(plain), escaped);
    EXPECT_EQ(UnescapeBackslashes(escaped), plain);
    EXPECT_EQ(UnescapeBackslashes("\\" + hyou + "\\"), hyou);
}

TEST(PathText, LeavesSecondBytesAlone) {
    EXPECT_EQ(BackslashToSlash("c:\\" + hyou + "\\a"), "c:/" + hyou + "/a");
    EXPECT_EQ(SlashToBackslash("c:/" + hyou + "/a"), "c:\\" + hyou + "\\a");
    EXPECT_EQ(PathToUrlPath("c:\\" + hyou + "\\a"), "c|/" + hyou + "/a");
}

TEST(IgnoreCase, ComparesNamesCharacterByCharacter) {
    const std::tuple<std::string, std::string, bool> cases[] = {
        {"Abc", "aBC", true},
        {"ab", "abc", false},
        {"a[", "a{", false},
        {"\x82"
         "A",
         "\x82"
         "a",
         false}, // second bytes
        {"\x83L\x83\x83"
         "A",
         "\x83L\x83\x83"
         "a",
         true}, // キャA: the byte before A is a second byte itself
        {"\x82", "\x82", true},
    };
    for (const auto& [a, b, equal] : cases) {
        EXPECT_EQ(EqualsIgnoreCase(a, b), equal) << a;
        EXPECT_EQ(DualStringEqualsIgnoreCase(a, b), equal) << a;
    }
    EXPECT_TRUE(EqualsIgnoreCaseN("http://", "HTTPS", 4));
    EXPECT_FALSE(EqualsIgnoreCaseN("htt", "HTTPS", 4));
    EXPECT_TRUE(DualStringEqualsIgnoreCase("Content-Type", u"content-type"));
    EXPECT_TRUE(DualStringLessIgnoreCase("a", "B"));
}

TEST(IgnoreCase, MatchesWildcardsWithoutGoingBack) {
    const std::tuple<std::string, std::string, bool> cases[] = {
        {"readme", "*.*", true},
        {"xyz", "x*.*", true},
        {"a.TXT", "*.txt", true},
        {"a.TXT", "*.TXT", true},
        {"a.TXT", "A.txt", true},
        {"abab", "*b", false},
        {"x", "*X", false},
        {"", "*", false},
        {"abc", "ab", false},
        {"abc", "a?c", false},
        {"abc", "*", true},
        {"a.b", "*.*", true},
        {"\x83"
         "A",
         "\x83"
         "a",
         false},
        {"\x83"
         "A",
         "\x83*", false},
        {hyou + "a", "*" + hyou + "A", true},
        {"\x95i" + hyou, "*" + hyou, true},
    };
    for (const auto& [name, pattern, matches] : cases)
        EXPECT_EQ(MatchWildcardIgnoreCase(name, pattern), matches) << name << ' ' << pattern;
}

} // namespace
