#include "platform/base/files/plain_files.h"
#include "platform/base/files/real_place.h"
#include "platform/base/files/written_files.h"

#include <gtest/gtest.h>
#include <sys/resource.h>
#include <sys/stat.h>

#include <csignal>
#include <filesystem>
#include <thread>

namespace fs = std::filesystem;

namespace {

size_t CountEntries(const std::string& folder) {
    return static_cast<size_t>(std::distance(fs::directory_iterator(folder), {}));
}

unsigned RightsOf(const std::string& name) {
    return static_cast<unsigned>(fs::status(name).permissions());
}

} // namespace

TEST(Files, ReplacesAFileWholeAndKeepsItsRights) {
    const plat::TempFolder folder;
    const std::string name = folder.Name() + "/data", link = folder.Name() + "/link";
    ASSERT_FALSE(plat::WriteFile(name, "old", 0600));
    fs::create_symlink("data", link);
    fs::permissions(name, fs::perms(0640));

    ASSERT_FALSE(plat::WriteFile(link, std::string("new\0bytes", 9)));
    EXPECT_EQ(plat::ReadFile(name), std::string("new\0bytes", 9));
    EXPECT_TRUE(fs::is_symlink(link));
    EXPECT_EQ(RightsOf(name), 0640u);
    EXPECT_EQ(CountEntries(folder.Name()), 2u); // nothing temporary is left
}

TEST(Files, NeverReplacesFoldersAndDevices) {
    const plat::TempFolder folder;
    EXPECT_EQ(plat::WriteFile(folder.Name(), "x"), std::errc::is_a_directory);
    EXPECT_FALSE(plat::WriteFile("/dev/null", "x"));
    EXPECT_TRUE(fs::is_character_file("/dev/null"));
    EXPECT_EQ(plat::WriteFile(folder.Name() + "/none/x", "x"), std::errc::no_such_file_or_directory);
}

TEST(Files, TellsWhyAFileCannotBeRead) {
    const plat::TempFolder folder;
    const std::string name = folder.Name() + "/data";
    ASSERT_FALSE(plat::WriteFile(name, "12345"));
    std::error_code error;
    EXPECT_EQ(plat::ReadFile(name, 5), "12345");
    EXPECT_EQ(plat::ReadFile(name, 4, &error), std::nullopt);
    EXPECT_EQ(error, std::errc::file_too_large);
    EXPECT_EQ(plat::ReadFile(folder.Name(), 9, &error), std::nullopt);
    EXPECT_EQ(error, std::errc::is_a_directory);
    EXPECT_EQ(plat::ReadFile("/dev/zero", 100000, &error), std::nullopt);
    EXPECT_EQ(error, std::errc::file_too_large);

    fs::resize_file(name, uint64_t{1} << 40); // which takes no room on the disk
    for (const auto read : {plat::ReadFile, plat::ReadPlainFile}) {
        error.clear();
        EXPECT_EQ(read(name, plat::noLimit, &error), std::nullopt);
        EXPECT_EQ(error, std::errc::file_too_large);
    }
}

TEST(Files, OfOthersMayBeLinksPipesAndDevices) {
    const plat::TempFolder folder;
    const std::string mine = folder.Name() + "/mine", name = folder.Name() + "/name";
    ASSERT_FALSE(plat::WriteFile(mine, "mine"));
    ASSERT_EQ(mkfifo((folder.Name() + "/pipe").c_str(), 0600), 0);
    for (const char* target : {"mine", "nothing", "pipe", "/dev/zero", "/proc/self/pagemap"}) {
        fs::remove(name);
        fs::create_symlink(target, name);
        EXPECT_EQ(plat::ReadPlainFile(name).value_or("refused"),
                  target == std::string("mine") ? "mine" : "refused");
        ASSERT_FALSE(plat::ReplaceFile(name, "new", 0600));
        EXPECT_TRUE(fs::symlink_status(name).type() == fs::file_type::regular &&
                    plat::ReadFile(name) == "new");
    }
    EXPECT_EQ(plat::ReadFile(mine), "mine");
    EXPECT_FALSE(fs::exists(folder.Name() + "/nothing"));
    EXPECT_EQ(plat::ReplaceFile(folder.Name(), "x"), std::errc::is_a_directory);
}

TEST(Files, RemovesTemporaryFilesWithTheirOwner) {
    std::string file, inner;
    {
        plat::TempFolder folder;
        plat::TempFile first(".png", folder.Name());
        const plat::TempFile second(std::move(first));
        file = second.Name();
        inner = folder.Name() + "/a";
        EXPECT_TRUE(file.ends_with(".png"));
        EXPECT_EQ(RightsOf(file), 0600u);
        EXPECT_EQ(RightsOf(folder.Name()), 0700u);
        ASSERT_FALSE(plat::WriteFile(inner, "x"));
    }
    EXPECT_FALSE(fs::exists(file));
    EXPECT_FALSE(fs::exists(inner));
}

TEST(RealPlace, FollowsLinksAlsoToWhatIsNotThere) {
    const plat::TempFolder folder;
    const std::string root = plat::RealPlace(folder.Name());
    fs::create_directories(root + "/a/b");
    fs::create_symlink("../unborn", root + "/a/out");
    fs::create_symlink("a/b", root + "/in");
    fs::create_symlink("loop", root + "/loop");
    const std::pair<const char*, const char*> cases[] = {
        {"/a/b", "/a/b"},        {"/a/out/x", "/unborn/x"},        {"/in/../c", "/a/c"},
        {"/gone/../a/./", "/a"}, {"/gone/deeper", "/gone/deeper"}, {"/in//x", "/a/b/x"},
    };
    for (const auto& [name, place] : cases) EXPECT_EQ(plat::RealPlace(root + name), root + place) << name;
    EXPECT_EQ(plat::RealPlace(root + "/loop/x"), "");
    EXPECT_EQ(plat::RealPlace(""), "");
    EXPECT_EQ(plat::RealPlace("/.."), "/");
    EXPECT_TRUE(plat::LeadsIntoFolder(root + "/in", root + "/a"));
    EXPECT_FALSE(plat::LeadsIntoFolder(root + "/a/out", root + "/a"));
}

// A script can drop the torn file's object long after it has written the file once more.
TEST(WrittenFiles, AreWholeAgainWhenTheyAreWrittenAnew) {
    const plat::TempFile file;
    const auto write = [&] {
        std::FILE* opened = std::fopen(file.Name().c_str(), "w");
        plat::AddWrittenFile(*opened, true);
        std::fputs("4711", opened);
        return opened;
    };
    std::FILE* torn = write();
    rlimit usual;
    getrlimit(RLIMIT_FSIZE, &usual);
    const rlimit full{0, usual.rlim_max};
    std::signal(SIGXFSZ, SIG_IGN);
    setrlimit(RLIMIT_FSIZE, &full);
    plat::WriteWaitingText();
    setrlimit(RLIMIT_FSIZE, &usual);
    EXPECT_TRUE(plat::IsTorn(file.Name()) && plat::HasLostText());

    EXPECT_TRUE(plat::CloseFile(write()));
    EXPECT_FALSE(plat::IsTorn(file.Name()));
    plat::CloseForNobody(torn);
    EXPECT_FALSE(plat::IsTorn(file.Name()) || plat::HasLostText());
}

// Another program makes and deletes it meanwhile.
TEST(RealPlace, IsToldOfWhatComesAndGoes) {
    const plat::TempFolder folder;
    const std::string lock = folder.Name() + "/lock";
    const std::jthread other([&](const std::stop_token& stop) {
        while (!stop.stop_requested()) {
            mkdir(lock.c_str(), 0700);
            rmdir(lock.c_str());
        }
    });
    int misses = 0;
    for (int i = 0; i < 20'000; i++) misses += !plat::LeadsIntoFolder(lock + "/x", folder.Name());
    EXPECT_EQ(misses, 0);
}
