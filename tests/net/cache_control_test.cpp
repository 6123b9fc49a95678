#include "engine/net/loader/cache_control.h"

#include "platform/base/files/descriptor.h"
#include "platform/base/files/files.h"
#include "tests/net/memory_cache.h"
#include "tests/net/script_host.h"

#include <gtest/gtest.h>
#include <sys/eventfd.h>
#include <unistd.h>

namespace {

class CacheControlTest : public testing::Test {
protected:
    // The reports, each read before the next one is written.
    std::string Run(const std::string& lines, bool& isDone) {
        EXPECT_FALSE(plat::WriteFile(control_.Name(), lines));
        int ends[2];
        EXPECT_EQ(pipe(ends), 0);
        const plat::Descriptor reader(ends[0]), reported(eventfd(0, 0)), acknowledged(eventfd(0, 0));
        plat::Descriptor writer(ends[1]);
        std::string reports;
        std::thread controller([&] {
            for (uint32_t length; read(reader.Get(), &length, sizeof length) == sizeof length;) {
                std::string text(length, 0);
                EXPECT_EQ(read(reader.Get(), text.data(), length), static_cast<ssize_t>(length));
                reports += text;
                eventfd_t count;
                eventfd_read(reported.Get(), &count);
                eventfd_write(acknowledged.Get(), 1);
            }
        });
        isDone = RunCacheControl(*host_.context, control_.Name(),
                                 {writer.Get(), reported.Get(), acknowledged.Get()});
        writer.Close();
        controller.join();
        return reports;
    }

    ScriptHost host_;
    MemoryCache cache_;
    plat::TempFolder folder_;
    plat::TempFile control_;
};

} // namespace

TEST_F(CacheControlTest, FillsAndCleansTheCache) {
    bool isDone = true;
    EXPECT_EQ(Run("", isDone), "ERROR The cache system cannot be initialized.\n");
    EXPECT_FALSE(isDone);
    host_.Requests().cache.host = &cache_;
    const std::string script = folder_.Name() + "/a b.ozr", written = folder_.Name() + "/a\\ b.ozr";
    ASSERT_FALSE(plat::WriteFile(script, "print(1);"));
    EXPECT_EQ(Run("notes\n+ " + written + " http://h/a.ozr Wed Jan  2\n\n+ " + written +
                      " http://h/x/b.png d\n- http://h/x/*\n",
                  isDone),
              "+ Wed Jan  2 http://h/a.ozr\n+ d http://h/x/b.png\n- http://h/x/*\n");
    EXPECT_TRUE(isDone);
    ASSERT_EQ(cache_.entries.size(), 1u);
    EXPECT_EQ(cache_.entries["h/a.ozr"].kind, ContentKind::Script);
    const std::string failing[][2] = {
        {"+ " + written + " http://h/a.ozr\n", "ERROR Control file syntax\n"},
        {"- http://h/a.ozr x\n", "ERROR Control file syntax\n"},
        {"- file:///a.ozr\n", "ERROR Illegal URL file:///a.ozr\n"},
        {"+ /none http://h/a.ozr d\n",
         "ERROR Api:CreateFile Code:2 Msg:No such file or directory File:/none\n"},
    };
    for (const auto& [line, report] : failing) {
        EXPECT_EQ(Run(line + "- http://h/a.ozr\n", isDone), report);
        EXPECT_FALSE(isDone);
    }
    EXPECT_EQ(cache_.entries.size(), 1u);
}
