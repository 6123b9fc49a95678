#include "platform/base/system/stop_signal.h"

#include <gtest/gtest.h>

#include <thread>

using namespace std::chrono_literals;

TEST(StopSignal, EndsAWaitOnAnotherThreadAndStaysSetUntilReset) {
    plat::StopSignal signal;
    EXPECT_FALSE(signal.WaitFor(1ms));
    std::thread setter([&] { signal.Set(); });
    EXPECT_TRUE(signal.WaitFor(60s));
    setter.join();
    EXPECT_TRUE(signal.IsSet());
    signal.Reset();
    EXPECT_FALSE(signal.IsSet());
}
