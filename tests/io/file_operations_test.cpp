#include "engine/io/files/file_operations.h"

#include "platform/base/files/files.h"
#include "platform/base/system/stop_signal.h"

#include <gtest/gtest.h>

#include <filesystem>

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

} // namespace
