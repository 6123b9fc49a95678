// What narrow text cannot hold of a name stands there as its bytes in UTF-8, each behind a full-width percent
// sign: "é" as "％c3％a9". Both ways take and give UTF-8.
#pragma once

#include <string>
#include <string_view>

namespace plat {

// All of "\|?%" may be marked too, where they would mean something else than themselves.
std::string WithMarks(std::string_view name, std::string_view alsoMarked);
std::string WithoutMarks(std::string text);

} // namespace plat
