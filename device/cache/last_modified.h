// The time that a server gives for its answer, in the three forms that HTTP knows.
#pragma once

#include <cstdint>
#include <optional>
#include <string>

// A Last-Modified text as seconds since 1970, its time taken as local. 0 for texts that give no time; none
// for a date that there is not.
std::optional<int64_t> ParseLastModified(const std::string& text);
