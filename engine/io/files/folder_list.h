// What lies in a folder, as scripts see it: with patterns for names, and in the order of the names.
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

// "*" stands for any text and "?" for one character, in any letter case; "*.*" also matches names without a
// dot.
bool MatchesFilePattern(std::string_view name, std::string_view pattern);

struct VisibleEntry {
    std::string name; // in code page 932
    bool isFolder;
};

// Names that scripts could not write are left out. A missing folder (a name on disk) is empty; one that is
// there and cannot be read gives nothing.
std::optional<std::vector<VisibleEntry>> ListFolder(const std::string& folder, std::string_view pattern);
