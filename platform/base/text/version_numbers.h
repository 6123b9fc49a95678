// Versions such as "4,1,0,0" or "4.1" as numbers, which compare as people expect.
#pragma once

#include <array>
#include <string_view>

namespace plat {

using VersionNumbers = std::array<int, 4>;

VersionNumbers ParseVersion(std::string_view text); // what is missing counts as 0

} // namespace plat
