#include "engine/archive/arc_extractor.h"
#include "platform/base/files/file_names.h"
#include "platform/base/files/files.h"
#include "tests/places.h"

#include <gtest/gtest.h>
#include <sys/stat.h>
#include <unistd.h>
#include <utime.h>

#include <cstdlib>
#include <map>
#include <set>

// What the archiver writes, the runtime reads.
TEST(Oza, WritesArchivesThatOpen) {
    const plat::TempFolder folder;
    const std::string source = folder.Name() + "/shop", archive = folder.Name() + "/shop.oza";
    ASSERT_EQ(mkdir(source.c_str(), 0777) | mkdir((source + "/表").c_str(), 0777), 0);
    const std::map<std::string, std::string> files = {
        {"menu.ozr", "Form main {}"}, {"表/ソ.txt", std::string(5000, 'x')}, {"z", ""}, {"表/é〜.txt", "é"}};
    for (const auto& [name, content] : files) {
        ASSERT_FALSE(plat::WriteFile(source + '/' + name, content));
        const utimbuf noon = {1744459200, 1744459200};
        utime((source + '/' + name).c_str(), &noon);
    }
    for (const std::string options : {"", "-k geheim", "-k geheim -s", "-k geheim -s -b", "-k 秘密"}) {
        const std::string command = "TZ=UTC " + BuildPath("bin/oza") + " -o " + archive + ' ' + options +
                                    ' ' + source + " >/dev/null";
        ASSERT_EQ(std::system(command.c_str()), 0);
        CArcExtractor reader;
        ASSERT_TRUE(reader.Open(plat::ReadFile(archive).value_or("")) && reader.ReadDirectory());
        ASSERT_EQ(reader.Entries().size(), files.size());
        for (const CArcCentralDir& entry : reader.Entries()) {
            EXPECT_EQ(entry.TimeText(), "Sat Apr 12 12:00:00 2025\n");
            EXPECT_EQ(entry.IsEncrypted(), !options.empty());
            EXPECT_EQ(reader.ExtractEntry(entry), plat::ReadFile(plat::DiskName(source + '/' + entry.name)));
        }
    }
}

// Other unpackers leave the names as the archive has them.
TEST(Oza, TakesNamesInCodePage932) {
    const plat::TempFolder folder;
    const std::string shop = folder.Name() + "/shop", table = "\x95\x5C", large = "\x82\x60",
                      small = "\x82\x81";
    const std::string marked = "\x81\x93"
                               "c3\x81\x93"
                               "a9"; // "é"
    ASSERT_EQ(mkdir(shop.c_str(), 0777) | mkdir((shop + '/' + table).c_str(), 0777), 0);
    const std::string twice = "\x8F\xF4"; // is there in UTF-8, too, which has the name
    for (const std::string& name :
         {table + '/' + marked, table + "/ソ", large, small, twice, std::string("畳")})
        plat::WriteFile(shop + '/' + name, "x");
    const std::string command =
        "cd " + folder.Name() + " && LC_ALL=C " + BuildPath("bin/oza") + " shop > told";
    ASSERT_EQ(std::system(command.c_str()), 0);
    CArcExtractor reader;
    ASSERT_TRUE(reader.Open(plat::ReadFile(folder.Name() + "/shop.oza").value_or("")) &&
                reader.ReadDirectory());
    std::set<std::string> names;
    for (const CArcCentralDir& entry : reader.Entries()) names.insert(entry.name);
    EXPECT_EQ(names, (std::set<std::string>{large, small, table + '/' + marked, table + "/\x83\x5C", twice,
                                            plat::NarrowName(twice)}));
    const std::string told = plat::ReadFile(folder.Name() + "/told").value_or("");
    EXPECT_NE(told.find("(" + large + ", " + small + ")"), std::string::npos) << told;
    EXPECT_NE(told.find("Warning: 畳 is there"), std::string::npos) << told;
}

TEST(Oza, TellsOfFilesThatLieElsewhere) {
    const plat::TempFolder folder;
    const std::string shop = folder.Name() + "/shop";
    ASSERT_EQ(mkdir(shop.c_str(), 0777), 0);
    plat::WriteFile(folder.Name() + "/key", "private");
    plat::WriteFile(shop + "/a", "");
    ASSERT_EQ(symlink("a", (shop + "/b").c_str()) | symlink("../key", (shop + "/logo.png").c_str()), 0);
    const std::string command =
        "cd " + folder.Name() + " && LC_ALL=C " + BuildPath("bin/oza") + " shop > told";
    ASSERT_EQ(std::system(command.c_str()), 0);
    const std::string told = plat::ReadFile(folder.Name() + "/told").value_or("");
    EXPECT_NE(told.find("(logo.png -> " + folder.Name() + "/key)"), std::string::npos) << told;
    EXPECT_EQ(told.find("(b ->"), std::string::npos) << told;
}

TEST(Oza, LeavesVersionControlToWhoeverNamesIt) {
    const plat::TempFolder folder;
    const std::string shop = folder.Name() + "/shop";
    for (const char* place : {"", "/sub", "/sub/.Git", "/.git", "/.hg", "/.svn", "/.bzr", "/cvs"}) {
        ASSERT_EQ(mkdir((shop + place).c_str(), 0777), 0);
        plat::WriteFile(shop + place + "/config", "token");
    }
    ASSERT_EQ(mkdir((shop + "/other").c_str(), 0777), 0);
    plat::WriteFile(shop + "/other/.git", "gitdir: elsewhere");
    plat::WriteFile(shop + "/other/CVS", "a shop's own file");
    const auto pack = [&](const std::string& arguments) {
        const std::string archive = folder.Name() + "/packed.oza";
        EXPECT_EQ(
            std::system((BuildPath("bin/oza") + " -o " + archive + ' ' + arguments + " >/dev/null").c_str()),
            0);
        CArcExtractor reader;
        EXPECT_TRUE(reader.Open(plat::ReadFile(archive).value_or("")) && reader.ReadDirectory());
        std::string names;
        for (const CArcCentralDir& entry : reader.Entries()) names += entry.name + ' ';
        return names;
    };
    EXPECT_EQ(pack(shop), "config other/CVS sub/config ");
    EXPECT_EQ(pack(shop + "/.git"), "config ");
    EXPECT_NE(pack("-n " + shop).find(".git/config"), std::string::npos);
}

TEST(Oza, TakesItsKeysFromTheSettings) {
    const plat::TempFolder folder;
    ASSERT_EQ(mkdir((folder.Name() + "/shop").c_str(), 0777), 0);
    plat::WriteFile(folder.Name() + "/shop/a", "content");
    plat::WriteFile(folder.Name() + "/machine.settings", "[Software\\Vyrn Software\\Keys]\n"
                                                         "\"ArchivePassword\" = \"elsewhere00\"\n"
                                                         "\"ArchiveKeySuffix\" = \"machine0000\"\n");
    plat::WriteFile(folder.Name() + "/user.settings", "[Software\\Vyrn Software\\Keys]\n"
                                                      "\"ArchiveKeySuffix\" = \"user0000000\"\n");
    const std::string archive = folder.Name() + "/shop.oza";
    const std::string command = "YOX_SETTINGS_FOLDER=" + folder.Name() + " " + BuildPath("bin/oza") +
                                " -k geheim -o " + archive + ' ' + folder.Name() + "/shop >/dev/null";
    ASSERT_EQ(std::system(command.c_str()), 0);
    KeyTexts keys;
    keys.archivePassword = "elsewhere00";
    keys.archiveKeySuffix = "user0000000";
    CArcExtractor reader(keys);
    ASSERT_TRUE(reader.Open(plat::ReadFile(archive).value_or("")) && reader.ReadDirectory());
    EXPECT_EQ(reader.Keyword(), "geheim");
    EXPECT_EQ(reader.ExtractEntry(reader.Entries().at(0)), "content");
}
