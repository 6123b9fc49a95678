// Which files of a folder a search looks at.
#pragma once

#include <string>
#include <string_view>
#include <vector>

// Patterns with "*" and "?", separated by commas, also with blanks, in any letter case. An empty one means
// "*.*", which is every file.
class FileTypes {
public:
    explicit FileTypes(std::string_view patterns);

    bool Match(std::string_view name) const;
    bool MatchEnding(std::string_view name) const; // by a pattern that says more of the ending than "*"

private:
    std::vector<std::u16string> patterns_;
};

// Every matching file, sorted by its path, which begins with the folder as it is given. The designer's
// private files count only where the types name their ending, a version control's only below its own
// folder.
std::vector<std::string> ListFiles(const std::string& folder, const FileTypes& types, bool includeSubfolders);
