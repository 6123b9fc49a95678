// What people copy from must work.
#include "tests/device/device_fixture.h"

namespace fs = std::filesystem;

// An example is one script, or a folder that starts with its menu or with the script of its own name.
TEST_F(DeviceTest, StartsEveryExampleWithoutAnError) {
    int started = 0;
    for (fs::path example : fs::directory_iterator(SourcePath("examples"))) {
        if (fs::is_directory(example))
            example /= fs::exists(example / "menu.ozr") ? "menu.ozr" : example.filename().string() + ".ozr";
        if (example.extension() != ".ozr") continue;
        SCOPED_TRACE(example);
        Start(example);
        EXPECT_EQ(std::exchange(complaints, {}), "");
        EXPECT_EQ(exitCode.value_or(0), 0);
        started++;
    }
    EXPECT_GT(started, 0);
}
