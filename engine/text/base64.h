#pragma once

#include <optional>
#include <string>
#include <string_view>

// With groups per line, CR LF follows every such number of four characters and a padded last group.
std::string Base64Encode(std::string_view bytes, size_t groupsPerLine = 0);

// Line ends between groups are passed over; the first padded group or a zero byte ends the text.
// No value for text that is not Base64.
std::optional<std::string> Base64Decode(std::string_view text);
