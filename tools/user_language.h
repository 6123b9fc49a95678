// The language in which the console tools speak.
#pragma once

#include <cstdlib>
#include <string_view>

inline bool UserReadsJapanese() {
    for (const char* name : {"LC_ALL", "LC_MESSAGES", "LANG"}) {
        const char* value = std::getenv(name);
        if (value && *value) return std::string_view(value).starts_with("ja");
    }
    return false;
}
