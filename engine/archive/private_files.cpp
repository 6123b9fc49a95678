#include "engine/archive/private_files.h"

#include <fnmatch.h>

#include <algorithm>

namespace {

constexpr const char* privateNames[] = {"*.ylm", "~*.bk[1-3]", "~*_old.ypm"};

} // namespace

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
