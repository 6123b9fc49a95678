// What a script's file system shows: a root folder of the disk, and further ones at mount points.
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

class VirtualTree {
public:
    struct Mount {
        std::string point;  // a whole path of the script
        std::string folder; // on disk
    };

    void SetRoot(std::string folder) { root_ = std::move(folder); } // on disk
    const std::string& Root() const { return root_; }

    const std::vector<Mount>& Mounts() const { return mounts_; }
    const Mount* FindMount(std::string_view point) const; // in any letter case
    void Add(Mount mount) { mounts_.push_back(std::move(mount)); }
    void Remove(const Mount& mount);

    // The name on disk for a whole path; none when there is no root, or when a link leads out of the folder.
    std::optional<std::string> ToDisk(std::string_view path) const;

    bool Covers(const std::string& diskName) const;
    bool IsFixed(const std::string& diskName) const; // the root or a mounted folder itself

private:
    std::string root_;
    std::vector<Mount> mounts_;
};
