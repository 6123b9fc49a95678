#include "engine/search/file_list.h"
#include "engine/search/grep_document.h"
#include "engine/search/pattern_search.h"
#include "engine/text/text_conversion.h"
#include "platform/base/files/files.h"
#include "platform/base/text/codepage.h"

#include <gtest/gtest.h>

#include <filesystem>

namespace {

// The numbers of the lines with a match, one for each match.
std::string Lines(const std::string& bytes, const TextSearch& search) {
    const plat::TempFile file;
    plat::WriteFile(file.Name(), bytes);
    CGrepDocument document;
    EXPECT_TRUE(document.LoadFile(file.Name()));
    std::string lines;
    for (auto match = document.FindText(search, 0); match;
         match = document.FindText(search, document.After(*match)))
        lines += std::to_string(document.LineFromPosition(match->begin) + 1) + ' ';
    return lines;
}

std::string Plain(const std::string& bytes, const std::string& text, bool matchCase = false,
                  bool wholeWord = false) {
    return Lines(bytes, PlainSearch(text, matchCase, wholeWord));
}

std::string Pattern(const std::string& bytes, const std::string& pattern) {
    return Lines(bytes, PatternSearch(pattern, true));
}

} // namespace

TEST(GrepDocument, FindsPlainText) {
    EXPECT_EQ(Plain("ABC aBc\n\r\nabc\rabcd", "abc"), "1 1 3 4 ");
    EXPECT_EQ(Plain("ABC aBc\nabc", "abc", true), "2 ");
    EXPECT_EQ(Plain("aaaa", "aa"), "1 1 ");
    EXPECT_EQ(Plain("ab", "abc"), "");
    EXPECT_EQ(Plain("a\nb", "a\nb"), "1 ");
    EXPECT_EQ(Plain("a\nb", "b", true), "2 ");
}

TEST(GrepDocument, FindsWholeWords) {
    EXPECT_EQ(Plain("abcd\nabc_\nabc d\nx abc", "abc", false, true), "3 4 ");
    EXPECT_EQ(Plain("a===b\na == b\na==b", "==", false, true), "2 3 ");
    EXPECT_EQ(Plain("あabc\nabc あ", "abc", false, true), "2 ");
    EXPECT_EQ(Plain(plat::NarrowFromUtf8("表abc\n表 abc"), "abc", false, true), "2 ");
}

TEST(GrepDocument, TakesTheTwoCodesOfACharacterForOne) {
    const std::string fromTable = "10～12\n￢a－－\n", fromKeyboard = "10〜12\n¬a−−\n";
    for (const std::string& bytes : {fromTable, fromKeyboard, plat::NarrowFromUtf8(fromTable)}) {
        for (const char* text : {"〜", "～", "0〜1", "10～12"}) EXPECT_EQ(Plain(bytes, text), "1 ");
        for (const char* text : {"¬A−", "￢a－−"}) EXPECT_EQ(Plain(bytes, text), "2 ");
        EXPECT_EQ(Plain(bytes, "¬b"), "");
        EXPECT_EQ(Pattern(bytes, "0〜1"), "1 ");
        EXPECT_EQ(Pattern(bytes, "a[−]+$"), "2 ");
        EXPECT_EQ(Pattern(bytes, "0[^〜]"), "");
    }
}

// The second byte of "ソ" is a backslash, that of "ア" an "A".
TEST(GrepDocument, ReadsBothEncodings) {
    const std::string text = "ソa\nｱｿ\nアあ\n";
    for (const std::string& bytes : {text, "\xEF\xBB\xBF" + text, plat::NarrowFromUtf8(text)}) {
        EXPECT_EQ(Plain(bytes, "\\"), "");
        EXPECT_EQ(Plain(bytes, "A"), "1 ");
        EXPECT_EQ(Plain(bytes, "ソ"), "1 ");
        EXPECT_EQ(Plain(bytes, "ｿ"), "2 ");
        EXPECT_EQ(Pattern(bytes, "^ソ.$"), "1 ");
        EXPECT_EQ(Pattern(bytes, "^[ア-ン]あ"), "3 ");
    }
}

TEST(GrepDocument, ReadsWhatTheEditorReads) {
    for (const TextEncoding encoding :
         {encodingJis, encodingSjis, encodingEuc, encodingUtf16, encodingUtf8}) {
        const std::string bytes = EncodeText("var a;\n値の表 = 1;\n", encoding).text;
        EXPECT_EQ(Plain(bytes, "VAR"), "1 ") << encoding;
        EXPECT_EQ(Plain(bytes, "の表"), "2 ") << encoding;
        EXPECT_EQ(Pattern(bytes, "^値.表 ="), "2 ") << encoding;
        EXPECT_EQ(Plain(bytes, "無"), "") << encoding;
    }
    const std::string rare = "\xA4\xCE\xC5\xB9\n\x8F\xB0\xA1\n"; // in EUC-JP
    EXPECT_EQ(Plain(rare, "店") + Plain(rare, "丂"), "1 2 ");
    const std::string latin = "#encoding \"ISO-8859-1\"\nprint(\"M\xFCller\");";
    EXPECT_EQ(Plain(latin, "müller"), "2 ");
    EXPECT_EQ(Pattern(latin, "M.ller"), "2 ");
    const std::string binary("\x89PNG\0\x1B$B abc\0\0", 14);
    EXPECT_EQ(Plain(binary, "abc"), "1 ");
}

TEST(GrepDocument, CountsLinesAfterHalfACharacter) {
    for (const char* end : {"\n", "\r", "\r\n"}) {
        const std::string bytes = std::string("\x82\xA0\x82") + end + "\x82\xA0\x82\xA0" + end + "abc";
        EXPECT_EQ(Plain(bytes, "abc"), "3 ");
        EXPECT_EQ(Plain(bytes, "ああ"), "2 ");
        EXPECT_EQ(Pattern(bytes, "^"), "1 2 3 ");
    }
}

TEST(GrepDocument, ReadsDamagedTexts) {
    const std::string utf8 = "売上\n\xE5\n売上\n", sjis = plat::NarrowFromUtf8("売上\n") + "\xFF\xFF\n";
    EXPECT_EQ(Plain(utf8, "売上"), "1 3 ");
    EXPECT_EQ(Plain("\xEF\xBB\xBF" + utf8, "売上"), "1 3 ");
    EXPECT_EQ(Pattern(utf8, "^売.$"), "1 3 ");
    EXPECT_EQ(Plain(sjis, "売上"), "1 ");
    EXPECT_EQ(Plain({"Müller\0\n", 9}, "müller"), "1 ");
    EXPECT_EQ(Plain("売上\n東京\n大阪\n在庫\n" + sjis, "売上"), "1 "); // begun in UTF-8
}

TEST(GrepDocument, FindsCharactersWithTwoCodes) {
    for (const char* bytes : {"a\x81\xE0", "a\x87\x90"}) {
        EXPECT_EQ(Plain(bytes, "≒"), "1 ");
        EXPECT_EQ(Plain(bytes, "a≒"), "1 ");
        EXPECT_EQ(Pattern(bytes, "a≒$"), "1 ");
    }
}

TEST(GrepDocument, MovesOnBehindEmptyMatches) {
    EXPECT_EQ(Pattern("a\n\nb\r\n\r\nc", "^$"), "2 4 ");
    EXPECT_EQ(Pattern("a\n", "^"), "1 2 ");
    EXPECT_EQ(Pattern("abc\nabc", "c*$"), "1 2 ");
    EXPECT_EQ(Pattern("ab", "x*"), "1 1 ");
    EXPECT_EQ(Pattern("あ", "x*"), "1 ");
    EXPECT_EQ(Pattern("", "^$"), "1 ");
    EXPECT_EQ(Pattern("ababc abc", "^ab"), "1 ");
}

TEST(GrepDocument, CutsLinesByTheBytesOfTheFile) {
    const auto line = [](const std::string& bytes) {
        const plat::TempFile file;
        plat::WriteFile(file.Name(), bytes);
        CGrepDocument document;
        document.LoadFile(file.Name());
        document.FindText(PlainSearch("x", true, false), 0);
        return std::string(document.GetLineText(0, 6));
    };
    EXPECT_EQ(line("x234567\n"), "x23456");
    EXPECT_EQ(line("xああ\n"), "xあ");
    EXPECT_EQ(line(plat::NarrowFromUtf8("xあｱああ\n")), "xあｱあ");
    EXPECT_EQ(line(std::string("x2\0003", 4)), "x2");
}

TEST(FileTypes, LeaveVersionControlToWhoeverNamesIt) {
    const plat::TempFolder folder;
    std::filesystem::create_directories(folder.Name() + "/sub/.git/refs");
    for (const char* name : {"/a.txt", "/sub/b.txt", "/sub/.git/refs/c.txt", "/.git"})
        plat::WriteFile(folder.Name() + name, "x");
    const auto found = [&](const std::string& below) {
        std::string names;
        for (const std::string& path : ListFiles(folder.Name() + below, FileTypes("*.*"), true))
            names += path.substr(folder.Name().size()) + ' ';
        return names;
    };
    EXPECT_EQ(found(""), "/a.txt /sub/b.txt ");
    EXPECT_EQ(found("/sub/.git"), "/sub/.git/refs/c.txt ");
}

TEST(FileTypes, MatchNamesInAnyCase) {
    const FileTypes scripts("*.ozr* , ?.js");
    for (const char* name : {"a.ozr", "A.OZRX", "a.b.ozr", "x.js", "あ.js"})
        EXPECT_TRUE(scripts.Match(name)) << name;
    for (const char* name : {"ozr", "a.oz", "xx.js", ""}) EXPECT_FALSE(scripts.Match(name)) << name;
    for (const char* all : {"", "*.*", "*.x,"}) EXPECT_TRUE(FileTypes(all).Match("Makefile")) << all;
}
