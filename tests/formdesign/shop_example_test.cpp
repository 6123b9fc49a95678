// The example that people copy from opens without a complaint.
#include "designer/project/model/project.h"
#include "designer/project/project_room.h"
#include "tests/designer/fixture/designer_test.h"
#include "tests/places.h"

#include <filesystem>

namespace {

using ShopExample = DesignerTest;

TEST_F(ShopExample, OpensEachOfItsScriptsCleanly) {
    std::filesystem::copy(SourcePath("examples/shop"), Path("example").toStdString(),
                          std::filesystem::copy_options::recursive);
    Start({Path("example/Shop.ypm")});
    const QString before = OutputText();
    int scripts = 0;
    for (CPjFile* file : Get<ProjectRoom>().Root().Projects().back()->Files()) {
        if (!file->Path().endsWith(".ozr")) continue;
        scripts++;
        file->OpenDocument();
        Settle();
        ASSERT_EQ(OutputText().toStdString(), before.toStdString()) << file->Path().toStdString();
    }
    EXPECT_GE(scripts, 7);
}

} // namespace
