#include "platform/base/text/version_numbers.h"

#include <gtest/gtest.h>

TEST(VersionNumbers, CompareAsNumbers) {
    const char* const rising[] = {"", "2,9", "3.0.0.1", "3,2", "3,15,0,0", "4, 0, 3", "4.1", "10,0,0,0"};
    for (size_t i = 1; i < std::size(rising); i++)
        EXPECT_LT(plat::ParseVersion(rising[i - 1]), plat::ParseVersion(rising[i])) << rising[i];
    EXPECT_EQ(plat::ParseVersion("4,1"), plat::ParseVersion("4.1.0.0"));
}
