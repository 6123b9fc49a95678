#include "engine/io/files/file_operations.h"

#include "platform/base/files/descriptor.h"
#include "platform/base/files/files.h"
#include "platform/base/files/plain_files.h"
#include "platform/base/system/stop_signal.h"

#include <gtest/gtest.h>

#include <fcntl.h>
#include <sys/xattr.h>
#include <unistd.h>

#include <algorithm>
#include <atomic>
#include <filesystem>
#include <thread>
#include <vector>

namespace {

struct NoDialogs : IFileDialogs {
    FileReply Ask(FileQuestion, const std::string&) override { return FileReply::Cancel; }
    void Tell(FileComplaint, const std::string&) override { complaints++; }
    void TellError(const std::error_code&) override { complaints++; }
    int complaints = 0;
};

TEST(FileOperations, LeaveNoPartOfAFileWhenTheyAreStopped) {
    const plat::TempFolder folder;
    const std::string source = folder.Name() + "/a", target = folder.Name() + "/b";
    ASSERT_FALSE(plat::WriteFile(source, std::string(3 << 20, 'x'), 0640));
    plat::StopSignal stop;
    NoDialogs dialogs;
    FileOperations operations(dialogs, 0, &stop);
    EXPECT_TRUE(operations.Copy(source, target));
    EXPECT_EQ(plat::ReadFile(target), plat::ReadFile(source));
    EXPECT_EQ(std::filesystem::status(target).permissions(), std::filesystem::status(source).permissions());
    std::filesystem::remove(target);
    stop.Set();
    EXPECT_FALSE(operations.Copy(source, target));
    EXPECT_EQ(std::distance(std::filesystem::directory_iterator(folder.Name()), {}), 1);
    EXPECT_EQ(dialogs.complaints, 0);
}

// Who may read a list stays as it was when the next one is copied over it.
TEST(FileOperations, LeaveAReplacedFileItsRights) {
    const plat::TempFolder folder;
    const std::string source = folder.Name() + "/new", target = folder.Name() + "/customers";
    ASSERT_FALSE(plat::WriteFile(source, "new", 0644));
    ASSERT_FALSE(plat::WriteFile(target, "old", 0600));
    NoDialogs dialogs;
    EXPECT_TRUE(FileOperations(dialogs, FileOperations::AsksNothing).Copy(source, target));
    EXPECT_EQ(plat::ReadFile(target), "new");
    EXPECT_EQ(std::filesystem::status(target).permissions(), std::filesystem::perms(0600));
}

constexpr char listName[] = "system.posix_acl_access";

// The owner and user 7 may read and write; the group what is given, and all others nothing.
std::string AccessList(char ofGroup) {
    std::string list("\2\0\0\0\1\0\6\0\xff\xff\xff\xff\2\0\6\0\7\0\0\0\4\0\0\0\xff\xff\xff\xff"
                     "\x10\0\6\0\xff\xff\xff\xff\x20\0\0\0\xff\xff\xff\xff",
                     44);
    list[22] = ofGroup;
    return list;
}

std::string AccessListOf(const std::string& file) {
    std::string list(100, '\0');
    list.resize(
        static_cast<size_t>(std::max<ssize_t>(getxattr(file.c_str(), listName, list.data(), 100), 0)));
    return list;
}

// Whom the file's list names keeps his rights, and the group gets none of them.
TEST(FileOperations, LeaveAReplacedFileItsAccessList) {
    const plat::TempFolder folder;
    const std::string source = folder.Name() + "/new", target = folder.Name() + "/customers";
    ASSERT_FALSE(plat::WriteFile(source, "new", 0644));
    ASSERT_FALSE(plat::WriteFile(target, "old", 0600));
    const std::string list = AccessList(0);
    if (setxattr(target.c_str(), listName, list.data(), list.size(), 0) != 0) GTEST_SKIP();
    NoDialogs dialogs;
    EXPECT_TRUE(FileOperations(dialogs, FileOperations::AsksNothing).Copy(source, target));
    EXPECT_EQ(AccessListOf(target), list);

    // Without one, it takes none from its folder, which has one for new files.
    ASSERT_FALSE(plat::WriteFile(folder.Name() + "/plain", "old", 0600));
    ASSERT_EQ(setxattr(folder.Name().c_str(), "system.posix_acl_default", list.data(), list.size(), 0), 0);
    EXPECT_TRUE(FileOperations(dialogs, FileOperations::AsksNothing).Copy(source, folder.Name() + "/plain"));
    EXPECT_EQ(AccessListOf(folder.Name() + "/plain"), "");
}

// Another user can be played by an administrator only.
TEST(FileOperations, OfOtherUsersOpenNoFileToTheirOwnGroup) {
    if (getuid() != 0) GTEST_SKIP();
    constexpr uid_t user = 65534, oldGroup = 4000;
    const plat::TempFolder folder;
    const std::string source = folder.Name() + "/new", target = folder.Name() + "/customers";
    const std::string shared = folder.Name() + "/shared";
    ASSERT_FALSE(plat::WriteFile(source, "new", 0644));
    ASSERT_FALSE(plat::WriteFile(target, "old", 0660) || plat::WriteFile(shared, "old", 0660));
    const bool hasList = setxattr(shared.c_str(), listName, AccessList(6).data(), 44, 0) == 0;
    for (const std::string& each : {target, shared}) ASSERT_EQ(chown(each.c_str(), user, oldGroup), 0);
    ASSERT_EQ(chown(folder.Name().c_str(), user, user), 0);
    const plat::Descriptor ofDisk(open(source.c_str(), O_RDONLY | O_CLOEXEC)); // as if the user had made it
    NoDialogs dialogs;
    ASSERT_EQ(setegid(user) | seteuid(user), 0);
    FileOperations operations(dialogs, FileOperations::AsksNothing);
    const bool isCopied = operations.Copy(source, target) && operations.Copy(source, shared);
    const bool isRight = plat::SetRights(ofDisk.Get(), 0600);
    ASSERT_EQ(seteuid(0) | setegid(0), 0);
    EXPECT_TRUE(isCopied && isRight);
    EXPECT_EQ(plat::ReadFile(target), "new");
    EXPECT_EQ(std::filesystem::status(target).permissions(), std::filesystem::perms(0600));
    EXPECT_EQ(AccessListOf(shared), hasList ? AccessList(0) : ""); // colleagues whom it names keep theirs
}

// Scripts find names in any letter case, but a disk can hold both.
TEST(FileOperations, KeepNamesApartThatDifferInLetterCase) {
    const plat::TempFolder here, there("/dev/shm"); // a disk of its own where there is one
    const std::string source = here.Name() + "/a";
    for (const char* name : {"/Readme", "/README", "/Sub/x", "/sub/x"}) {
        std::filesystem::create_directories(std::filesystem::path(source + name).parent_path());
        ASSERT_FALSE(plat::WriteFile(source + name, name));
    }
    NoDialogs dialogs;
    FileOperations operations(dialogs, FileOperations::AsksNothing);
    EXPECT_TRUE(operations.Copy(source, here.Name() + "/b"));
    EXPECT_TRUE(operations.Move(source, there.Name() + "/c"));
    EXPECT_FALSE(std::filesystem::exists(source));
    for (const std::string& copy : {here.Name() + "/b", there.Name() + "/c"})
        for (const char* name : {"/Readme", "/README", "/Sub/x", "/sub/x"})
            EXPECT_EQ(plat::ReadFile(copy + name), name) << copy;
}

// Nobody is bothered about what somebody else has just deleted, and one of them has done it.
TEST(FileOperations, DeleteATreeTogether) {
    const plat::TempFolder folder("/dev/shm"); // which waits for no disk
    const std::string tree = folder.Name() + "/tree";
    NoDialogs dialogs[2];
    for (int round = 0; round < 200; round++) {
        std::filesystem::create_directories(tree + "/a/b");
        for (const char* name : {"/1", "/2", "/a/3", "/a/b/4"})
            ASSERT_FALSE(plat::WriteFile(tree + name, ""));
        std::atomic<int> told = 0;
        {
            std::vector<std::jthread> threads;
            for (NoDialogs& each : dialogs)
                threads.emplace_back(
                    [&] { told += FileOperations(each, FileOperations::AsksNothing).Delete(tree); });
        }
        ASSERT_EQ(told, 1);
        ASSERT_FALSE(std::filesystem::exists(tree));
    }
    EXPECT_EQ(dialogs[0].complaints + dialogs[1].complaints, 0);
}

} // namespace
