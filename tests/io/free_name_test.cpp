// Several programs after the same names and files, also on disks that know no "rename, never replace".
#include "engine/io/files/file_operations.h"
#include "engine/io/files/folder_list.h"
#include "platform/base/files/files.h"

#include <fcntl.h>
#include <gtest/gtest.h>
#include <sys/stat.h>
#include <sys/syscall.h>
#include <unistd.h>

#include <algorithm>
#include <atomic>
#include <chrono>
#include <filesystem>
#include <fstream>
#include <functional>
#include <set>
#include <thread>
#include <vector>

namespace fs = std::filesystem;

namespace {

enum Disk { Usual, WithoutNoReplace, WithoutLinks, WithoutReplacing }; // each lacks more

std::atomic<Disk> disk = Usual;
std::function<void()> rival; // acts once, between two calls of a Move
std::atomic<bool> isRivalDue = false;
std::atomic<int> stepsUntilLost = 0; // the answer of the last of them gets lost

int Answer(int result) {
    if (result != 0 || stepsUntilLost == 0 || --stepsUntilLost > 0) return result;
    errno = EIO;
    return -1;
}

dev_t DiskOf(const char* name) {
    struct stat status{};
    stat(fs::path(name).parent_path().c_str(), &status);
    return status.st_dev;
}

} // namespace

// In place of the system's.
extern "C" int renameat2(int fromFolder, const char* from, int toFolder, const char* to,
                         unsigned flags) noexcept {
    if (disk == Usual || DiskOf(from) != DiskOf(to))
        return static_cast<int>(syscall(SYS_renameat2, fromFolder, from, toFolder, to, flags));
    errno = EINVAL;
    return -1;
}

extern "C" int rename(const char* from, const char* to) noexcept {
    const unsigned flags = disk == WithoutReplacing ? RENAME_NOREPLACE : 0;
    return Answer(static_cast<int>(syscall(SYS_renameat2, AT_FDCWD, from, AT_FDCWD, to, flags)));
}

extern "C" int link(const char* from, const char* to) noexcept {
    if (isRivalDue.exchange(false)) rival();
    if (disk < WithoutLinks)
        return Answer(static_cast<int>(syscall(SYS_linkat, AT_FDCWD, from, AT_FDCWD, to, 0)));
    errno = EPERM;
    return -1;
}

namespace {

struct Silent : IFileDialogs {
    FileReply Ask(FileQuestion, const std::string&) override { return FileReply::No; }
    void Tell(FileComplaint, const std::string&) override {}
    void TellError(const std::error_code&) override {}
};

bool Move(const std::string& source, const std::string& target) {
    Silent dialogs;
    return FileOperations(dialogs, FileOperations::AsksNothing).Move(source, target);
}

// "a=text" for each file below the folder, "b/" for each folder in it.
std::set<std::string> ContentOf(const std::string& folder) {
    std::set<std::string> content;
    for (const auto& each : fs::recursive_directory_iterator(folder)) {
        const std::string name = each.path().lexically_relative(folder);
        content.insert(each.is_directory() ? name + "/" : name + "=" + *plat::ReadFile(each.path()));
    }
    return content;
}

class FreeNames : public testing::TestWithParam<Disk> {
protected:
    void SetUp() override { disk = GetParam(); }
    void TearDown() override { disk = Usual; }
    static void Await(std::function<void()> acts) {
        rival = std::move(acts);
        isRivalDue = true;
    }
    std::string Make(const std::string& name, const std::string& text = "") {
        fs::create_directories(fs::path(here_.Name() + "/" + name).parent_path());
        const std::string path = here_.Name() + "/" + name;
        if (!name.ends_with('/') && plat::WriteFile(path, text)) ADD_FAILURE() << path;
        return path;
    }
    std::set<std::string> Content() const { return ContentOf(here_.Name()); }

    const plat::TempFolder here_{"/dev/shm"}; // which waits for no disk
};

using Texts = std::set<std::string>;

TEST_P(FreeNames, AreGivenAndNothingElseHappens) {
    const std::string root = here_.Name();
    Make("a", "1");
    Make("b", "2");
    Make("in/x", "3");
    EXPECT_TRUE(Move(root + "/a", root + "/c"));
    EXPECT_FALSE(Move(root + "/b", root + "/c"));
    EXPECT_FALSE(Move(root + "/gone", root + "/d"));
    EXPECT_TRUE(Move(root + "/in", root + "/out"));
    EXPECT_EQ(Content(), (Texts{"b=2", "c=1", "out/", "out/x=3"}));
}

TEST_P(FreeNames, StayWithWhoeverWasFaster) {
    if (GetParam() == Usual) return; // one call decides
    const std::string root = here_.Name();
    Make("a", "mine");
    Await([&] { Make("c", "other's"); });
    EXPECT_FALSE(Move(root + "/a", root + "/c"));
    EXPECT_EQ(Content(), (Texts{"a=mine", "c=other's"}));
    // Also when somebody has used the old name meanwhile, nothing is lost.
    Await([&] {
        Make("a", "new");
        Make("d", "other's");
    });
    EXPECT_FALSE(Move(root + "/a", root + "/d"));
    const Texts content = Content();
    EXPECT_TRUE(content.contains("a=new") && content.contains("d=other's"));
    EXPECT_EQ(std::ranges::count_if(content, [](const std::string& each) { return each.ends_with("=mine"); }),
              1);
}

TEST_P(FreeNames, LoseNoFileWithAnAnswer) {
    const std::string root = here_.Name();
    for (int lost : {1, 2}) {
        Make("a", "mine");
        stepsUntilLost = lost;
        EXPECT_TRUE(Move(root + "/a", root + "/b"));
        stepsUntilLost = 0;
        EXPECT_EQ(Content(), (Texts{"b=mine"}));
        fs::remove(root + "/b");
    }
}

// Each clerk stores files and folders, and all of them collect what lies there.
TEST_P(FreeNames, LoseNoFileOfManyAndDoubleNone) {
    constexpr int clerks = 4, drafts = 100;
    const std::string root = here_.Name();
    for (const char* name : {"office/", "taken/"}) Make(name);
    std::atomic<int> numbered = 0, taken = 0, writing = clerks;
    const auto work = [&](int clerk) {
        const std::string own = std::to_string(clerk);
        for (int i = 0, next = 0; i < drafts; i++) {
            const std::string text = own + "-" + std::to_string(i), draft = root + "/draft" + own;
            const bool isFolder = i % 2 == 1; // which would go into the next one, so its name is its own
            Make("draft" + own + (isFolder ? "/order" : ""), text);
            const auto name = [&] { return root + "/office/" + (isFolder ? text : std::to_string(next)); };
            while (!Move(draft, name())) next++;
            numbered++;
        }
        writing--;
    };
    const auto collect = [&](int clerk) {
        // An empty file keeps a place there, and could be taken, too.
        while (GetParam() >= WithoutLinks && writing > 0) std::this_thread::yield();
        for (bool isLast = false; !isLast;) {
            isLast = writing == 0;
            for (const auto& each : fs::directory_iterator(root + "/office")) {
                if (each.path().filename().string().starts_with("yox-")) continue; // on its way
                const std::string target =
                    root + "/taken/" + std::to_string(clerk) + "-" + std::to_string(taken);
                if (Move(each.path(), target)) taken++;
            }
        }
    };
    {
        std::vector<std::jthread> threads;
        for (int clerk = 0; clerk < clerks; clerk++) threads.emplace_back(work, clerk);
        for (int clerk = 0; clerk < 2; clerk++) threads.emplace_back(collect, clerk);
    }
    Texts texts;
    int files = 0;
    for (const std::string& each : Content()) {
        if (each.ends_with('/')) continue;
        files++;
        texts.insert(each.substr(each.find('=')));
    }
    EXPECT_EQ(numbered, clerks * drafts);
    EXPECT_EQ(taken, clerks * drafts);
    EXPECT_EQ(files, clerks * drafts);
    EXPECT_EQ(texts.size(), static_cast<size_t>(clerks * drafts));
    EXPECT_EQ(Content().size(), static_cast<size_t>(files + files / 2 + 2)); // and no folder is left over
}

TEST_P(FreeNames, HoldOnOtherDisks) {
    const plat::TempFolder there;
    const std::string root = here_.Name();
    for (int i = 0; i < 100; i++) Make("in/" + std::to_string(i), std::to_string(i));
    std::atomic<int> taken = 0;
    {
        std::vector<std::jthread> threads;
        for (int clerk = 0; clerk < 3; clerk++)
            threads.emplace_back([&, clerk] {
                for (int i = 0; i < 100; i++)
                    taken += Move(root + "/in/" + std::to_string(i),
                                  there.Name() + "/" + std::to_string(clerk) + "-" + std::to_string(i));
            });
    }
    EXPECT_EQ(taken, 100);
    EXPECT_EQ(ContentOf(there.Name()).size(), 100U);
    EXPECT_EQ(Content(), (Texts{"in/"}));
    // A folder goes as a whole or not at all.
    Make("year/a", "1");
    Make("year/b/c", "2");
    fs::create_symlink("..", root + "/year/out");
    fs::create_directories(there.Name() + "/2025");
    EXPECT_TRUE(Move(root + "/year", there.Name() + "/2025/all"));
    EXPECT_EQ(ContentOf(there.Name() + "/2025"),
              (Texts{"all/", "all/a=1", "all/b/", "all/b/c=2", "all/out/"}));
    EXPECT_EQ(Content(), (Texts{"in/"}));
}

// Who misses his folder makes it anew, and then it could not come back.
TEST(OtherDisks, GetNoFolderWhereSomebodyWrites) {
    const plat::TempFolder here("/dev/shm"), there;
    const std::string orders = here.Name() + "/orders";
    std::atomic<int> written = 0;
    const auto write = [&] {
        fs::create_directories(orders);
        std::ofstream(orders + "/" + std::to_string(written++));
    };
    while (written < 500) write();
    {
        const std::jthread clerk([&](const std::stop_token& stop) {
            for (; !stop.stop_requested(); std::this_thread::sleep_for(std::chrono::milliseconds(1))) write();
        });
        EXPECT_FALSE(Move(orders, there.Name() + "/orders"));
    }
    EXPECT_EQ(std::distance(fs::directory_iterator(orders), {}), written);
    EXPECT_TRUE(fs::is_empty(there.Name()));
}

// Who collects all that lies in a folder would get half a file, or one twice.
TEST(OtherDisks, ShowNothingThatIsUnderWay) {
    const plat::TempFolder here("/dev/shm"), there;
    const std::string source = here.Name() + "/a", target = there.Name() + "/a";
    ASSERT_FALSE(plat::WriteFile(source, std::string(8 << 20, 'x')));
    std::set<std::string> seen;
    {
        const std::jthread clerk([&](const std::stop_token& stop) {
            while (!stop.stop_requested())
                for (const auto* folder : {&here, &there}) {
                    const auto entries = ListFolder(folder->Name(), "*");
                    for (const VisibleEntry& each : *entries) seen.insert(each.name);
                    for (const auto& each : fs::directory_iterator(folder->Name())) // as other programs do
                        if (each.is_regular_file()) seen.insert(each.path().filename());
                }
        });
        for (int i = 0; i < 10; i++) EXPECT_TRUE(Move(source, target) && Move(target, source));
    }
    EXPECT_EQ(seen, (std::set<std::string>{"a"}));
}

INSTANTIATE_TEST_SUITE_P(, FreeNames,
                         testing::Values(Usual, WithoutNoReplace, WithoutLinks, WithoutReplacing));

} // namespace
