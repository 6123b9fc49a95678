// What a folder on disk holds.
#pragma once

#include <sys/types.h>

#include <optional>
#include <string>
#include <vector>

struct FolderEntry {
    enum class Kind : unsigned char { File, Folder, Other };

    std::string name;
    Kind kind; // of what a link leads to
};

// By name, ignoring the case of ASCII letters. No value when the folder cannot be read.
std::optional<std::vector<FolderEntry>> ListFolder(const std::string& folder);

// The folders from the start of a walk down to this one. A link that leads back to one of them would never
// end.
class FolderTrail {
public:
    explicit FolderTrail(const std::string& folder, const FolderTrail* above = nullptr);

    bool IsLoop() const;

private:
    const FolderTrail* above_;
    dev_t device_ = 0;
    ino_t number_ = 0;
};
