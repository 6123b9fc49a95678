#include "platform/base/files/file_names.h"

#include "platform/base/files/files.h"
#include "platform/base/text/codepage.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <random>

using plat::DiskName;

TEST(FileNames, ReadsBackslashesAsSeparatorsExceptInSecondBytes) {
    // The second byte of the first character is 0x5C.
    EXPECT_EQ(DiskName("/no\\\x95\x5C\\x.ozr"), "/no/表/x.ozr");
    EXPECT_EQ(DiskName(u"\\\\dir\\a//b.ozr"), "/dir/a/b.ozr");
    EXPECT_EQ(DiskName(std::string_view("a\0b", 3)), "");
}

TEST(FileNames, FindsFilesInOtherLetterCase) {
    const plat::TempFolder folder;
    std::filesystem::create_directories(folder.Name() + "/App/Ｆｏｒｍｓ");
    ASSERT_FALSE(plat::WriteFile(folder.Name() + "/App/Ｆｏｒｍｓ/Main.OZR", "x"));
    ASSERT_FALSE(plat::WriteFile(folder.Name() + "/app", "a file in the way"));
    const auto find = [&](const char* path) { return DiskName(plat::NarrowFromUtf8(folder.Name() + path)); };

    EXPECT_EQ(find("/APP/ｆORMS/main.ozr"),
              folder.Name() + "/App/ｆORMS/main.ozr"); // half width is another letter
    EXPECT_EQ(find("\\aPP\\ｆｏｒｍｓ\\main.ozr"), folder.Name() + "/App/Ｆｏｒｍｓ/Main.OZR");
    EXPECT_EQ(find("/aPP/new/x"), folder.Name() + "/App/new/x");
    EXPECT_EQ(find("/app"), folder.Name() + "/app");
}

TEST(FileNames, MarksWhatNarrowTextLacks) {
    const auto shown = [](const char* name) { return plat::Utf8FromNarrow(plat::NarrowName(name)); };
    EXPECT_EQ(shown("/表/50％10月.csv"), "/表/50％10月.csv");
    EXPECT_EQ(shown("/café"), "/caf％c3％a9");
    EXPECT_EQ(shown("/か\u3099"), "/か％e3％82％99"); // not "が"
    EXPECT_EQ(shown("/a\\b"), "/a％e0％81％9cb");
    // Marks never make a separator or an end.
    for (const char* name : {"/a％2fb", "/a％e0％80％afb", "/a％c0％afb", "/a％e0％80％80b", "/％4", "/％"})
        EXPECT_EQ(DiskName(plat::NarrowFromUtf8(name)), name);
}

TEST(FileNames, NarrowNamesLeadBack) {
    constexpr const char* parts[] = {"a",        "表",  "é",    "〜",   "～",       "\\",  "|",
                                     "?",        "%41", "％",   "％c3", "％a9",     "c3",  "％e0％81％9c",
                                     "か\u3099", "😀",  "\xFF", "\xC3", "\xE0\x81", "\x9C"};
    std::mt19937 random(1);
    for (int i = 0; i < 2000; i++) {
        std::string name = "/none/";
        for (int left = 6; left > 0; left--) name += parts[random() % std::size(parts)];
        EXPECT_EQ(DiskName(plat::NarrowName(name)), name);
        EXPECT_EQ(plat::Utf8FromName(plat::NarrowName(name)), name);
    }
}

TEST(FileNames, TakesTwinCharactersForOneUnlessBothAreThere) {
    const plat::TempFolder folder;
    const std::string place = folder.Name() + "/";
    const auto find = [&](const char* name) { return DiskName(plat::NarrowFromUtf8(place + name)); };
    ASSERT_FALSE(plat::WriteFile(place + "Ａ〜−.csv", ""));
    EXPECT_EQ(find("ａ～－.csv"), place + "Ａ〜−.csv");
    EXPECT_EQ(plat::Utf8FromNarrow(plat::NarrowName("Ａ〜−.csv", place)), "Ａ～－.csv");

    ASSERT_FALSE(plat::WriteFile(place + "Ａ～－.csv", ""));
    EXPECT_EQ(find("Ａ～－.csv"), place + "Ａ～－.csv");
    EXPECT_EQ(DiskName(plat::NarrowName(place + "Ａ〜−.csv")), place + "Ａ〜−.csv");

    for (const char* name : {"b～−", "b〜－"}) ASSERT_FALSE(plat::WriteFile(place + name, ""));
    EXPECT_EQ(find("b～－"), place + "b〜－"); // the first, as where letter case differs
}

// As for each by itself, only faster.
TEST(FileNames, ListedNamesLeadBack) {
    const plat::TempFolder folder;
    const std::string place = folder.Name() + "/";
    const std::vector<std::string> names = {"a－〜.csv", "A－〜.csv", "b〜.csv", "b～.csv", "c－〜.csv",
                                            "d〜",       "D～",       "é〜",     "É〜",     "\xFF〜",
                                            "\\〜",      "e.csv",     "E.csv"};
    for (const std::string& name : names) ASSERT_FALSE(plat::WriteFile(place + name, ""));
    const std::vector<std::string> narrow = plat::NarrowNames(names, place);
    for (size_t i = 0; i < names.size(); i++) {
        EXPECT_EQ(DiskName(plat::NarrowFromUtf8(place) + narrow[i]), place + names[i]);
        EXPECT_EQ(narrow[i], plat::NarrowName(names[i], place));
    }
    EXPECT_EQ(plat::Utf8FromNarrow(narrow[4]), "c－～.csv");
}

TEST(FileNames, MakesFileUrlsWithThreeSlashes) {
    const auto url = [](const char* name) { return plat::Utf8FromNarrow(plat::FileUrl(name).value()); };
    EXPECT_EQ(url("/dir/100% 表.ozr"), "file:///dir/100%25%20表.ozr");
    EXPECT_EQ(url("a.ozr"), "file://" + std::filesystem::current_path().string() + "/a.ozr");
    EXPECT_EQ(url("/caf\u00E9"), "file:///caf％c3％a9");
    EXPECT_EQ(plat::FileUrl(""), std::nullopt);
}
