#include "designer/script/classes/naming_rules.h"

#include "engine/text/ignore_case.h"

#include <algorithm>

namespace {

std::string KeyOf(std::string_view className) {
    std::string key(className);
    std::ranges::transform(key, key.begin(), ToLowerAscii);
    return key;
}

} // namespace

std::string NamingRules::GetObjectNaming(std::string_view className) const {
    const auto found = prefixes_.find(KeyOf(className));
    return found == prefixes_.end() ? std::string() : found->second;
}

void NamingRules::SetObjectNaming(std::string_view className, std::string prefix) {
    if (prefix.empty())
        prefixes_.erase(KeyOf(className));
    else
        prefixes_[KeyOf(className)] = std::move(prefix);
}

std::string NamingRules::Numbered(std::string_view prefix, uint64_t number) const {
    constexpr int tooWide = 64; // for any name; settings files may say anything
    const std::string figures = std::to_string(number);
    const int zeros = std::max(std::min(digits, tooWide) - static_cast<int>(figures.size()), 0);
    return std::string(prefix) + std::string(static_cast<size_t>(zeros), '0') + figures;
}
