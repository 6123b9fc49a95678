#include "engine/archive/private_files.h"

#include <fnmatch.h>
#include <strings.h>

#include <algorithm>
#include <fstream>

namespace {

constexpr const char* privateNames[] = {"*.ylm", "~*.bk[1-3]", "~*_old.ypm", ".#*", ".new-*"};
constexpr std::string_view versionControls[] = {"CVS", ".git", ".hg", ".svn", ".bzr"};

bool BeginsAsLock(const std::string& path) {
    std::string start(lockHeading.size(), '\0');
    std::ifstream(path, std::ios::binary).read(start.data(), static_cast<std::streamsize>(start.size()));
    return start == lockHeading;
}

} // namespace

std::span<const std::string_view> VersionControlNames() {
    return versionControls;
}

bool IsVersionControl(const FolderEntry& entry) {
    if (entry.kind != FolderEntry::Kind::Folder) return entry.name == ".git";
    return std::ranges::any_of(versionControls, [&](std::string_view each) {
        return strcasecmp(std::string(each).c_str(), entry.name.c_str()) == 0;
    });
}

std::string LockNameOf(const std::string& fileName) {
    const size_t dot = std::min(fileName.rfind('.'), fileName.size());
    return fileName.substr(0, dot) + '_' + fileName.substr(std::min(dot + 1, fileName.size())) + ".lck";
}

bool IsPrivateFile(const std::string& folder, const std::string& name,
                   const std::vector<FolderEntry>& entries) {
    if (std::ranges::any_of(privateNames,
                            [&](const char* each) { return fnmatch(each, name.c_str(), 0) == 0; }))
        return true;
    const auto locksIt = [&](const FolderEntry& each) { return LockNameOf(each.name) == name; };
    return name.ends_with(".lck") &&
           (std::ranges::any_of(entries, locksIt) || BeginsAsLock(folder + '/' + name));
}
