// What people copy from must work.
#include "tests/device/device_fixture.h"

#include <filesystem>

namespace fs = std::filesystem;

namespace {

// An application starts with its menu; in other folders each script stands alone.
void CollectStarts(const fs::path& folder, std::vector<fs::path>& starts) {
    if (fs::exists(folder / "menu.ozr")) return starts.push_back(folder / "menu.ozr");
    for (const fs::path& entry : fs::directory_iterator(folder)) {
        if (fs::is_directory(entry)) CollectStarts(entry, starts);
        if (entry.extension() == ".ozr") starts.push_back(entry);
    }
}

} // namespace

TEST_F(DeviceTest, StartsEveryExampleWithoutAnError) {
    std::vector<fs::path> starts;
    CollectStarts(SourcePath("examples"), starts);
    ASSERT_FALSE(starts.empty());
    for (const fs::path& start : starts) {
        SCOPED_TRACE(start);
        Start(start);
        EXPECT_EQ(std::exchange(complaints, {}), "");
        EXPECT_EQ(exitCode.value_or(0), 0);
    }
}
