#include "engine/archive/private_files.h"

#include <fnmatch.h>
#include <strings.h>

#include <algorithm>

namespace {

constexpr const char* privateNames[] = {"*.ylm", "~*.bk[1-3]", "~*_old.ypm", ".#*"};
constexpr std::string_view versionControls[] = {"CVS", ".git", ".hg", ".svn", ".bzr"};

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

bool IsPrivateFile(const std::string& name, const std::vector<FolderEntry>& folder) {
    if (std::ranges::any_of(privateNames,
                            [&](const char* each) { return fnmatch(each, name.c_str(), 0) == 0; }))
        return true;
    return name.ends_with(".lck") && std::ranges::any_of(folder, [&](const FolderEntry& each) {
               return LockNameOf(each.name) == name;
           });
}
