// The files of this machine that scripts from a server may read.
#pragma once

#include <mutex>
#include <string>
#include <vector>

class FileGrants {
public:
    // A file that the user has chosen, or a folder with all it holds; names on disk.
    void Add(std::string name);
    void Remove(const std::string& name); // once for each time that it was added
    void Clear();

    // Links count as what they lead to.
    bool Cover(const std::string& name, const std::vector<std::string>& moreFolders) const;

private:
    mutable std::mutex lock_;
    std::vector<std::string> names_;
};
