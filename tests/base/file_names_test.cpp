#include "platform/base/files/file_names.h"

#include "platform/base/files/files.h"
#include "platform/base/text/codepage.h"

#include <gtest/gtest.h>

#include <filesystem>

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

TEST(FileNames, NarrowNamesLeadBack) {
    EXPECT_EQ(plat::NarrowName("/表/a.ozr"), "/\x95\x5C/a.ozr");
    EXPECT_EQ(plat::NarrowName("/café"), plat::NarrowFromUtf8("/caf％c3％a9"));
    for (const char* name : {"/café", "/a\\b", "/wrong\xFF", "/caf％c3％a9", "/％"})
        EXPECT_EQ(DiskName(plat::NarrowName(name)), name);
}

TEST(FileNames, MakesFileUrlsWithThreeSlashes) {
    EXPECT_EQ(plat::FileUrl("/dir/100% 表?.ozr"), "file:///dir/100%25%20\x95\x5C%3f.ozr");
    EXPECT_EQ(plat::FileUrl("a.ozr"), "file://" + std::filesystem::current_path().string() + "/a.ozr");
    for (const char* name : {"/dir/a|b", "/café", ""}) EXPECT_EQ(plat::FileUrl(name), std::nullopt) << name;
}
