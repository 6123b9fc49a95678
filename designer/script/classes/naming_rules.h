// How a project names the objects that the designer adds.
#pragma once

#include <map>
#include <string>
#include <string_view>

class NamingRules {
    std::map<std::string, std::string> prefixes_; // by the class's name in lower case

public:
    int start = 1;  // the first number that is tried
    int digits = 0; // filled with zeros to so many

    std::string GetObjectNaming(std::string_view className) const;        // empty: no rule
    void SetObjectNaming(std::string_view className, std::string prefix); // an empty one ends the rule
    const auto& Prefixes() const { return prefixes_; }

    std::string Numbered(std::string_view prefix, uint64_t number) const;
    bool operator==(const NamingRules&) const = default;
};
