#include "platform/base/text/version_numbers.h"

#include <algorithm>
#include <charconv>

plat::VersionNumbers plat::ParseVersion(std::string_view text) {
    VersionNumbers numbers{};
    for (int& number : numbers) {
        text.remove_prefix(std::min(text.find_first_of("0123456789"), text.size()));
        const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
        text.remove_prefix(static_cast<size_t>(end - text.data()));
    }
    return numbers;
}
