#pragma once

#include <string>

namespace plat {

// With all links followed, also when nothing is there; empty when that cannot be told.
std::string RealPlace(const std::string& name);

// Whether the name leads to the folder or below it. Links count as what they lead to, also when that is not
// there.
bool LeadsIntoFolder(const std::string& name, const std::string& folder);

} // namespace plat
