#include "engine/net/loader/file_grants.h"
#include "platform/base/files/real_place.h"

#include <algorithm>

void FileGrants::Add(std::string name) {
    const std::lock_guard guard(lock_);
    names_.push_back(std::move(name));
}

void FileGrants::Remove(const std::string& name) {
    const std::lock_guard guard(lock_);
    const auto found = std::find(names_.begin(), names_.end(), name);
    if (found != names_.end()) names_.erase(found);
}

void FileGrants::Clear() {
    const std::lock_guard guard(lock_);
    names_.clear();
}

bool FileGrants::Cover(const std::string& name, const std::vector<std::string>& moreFolders) const {
    const auto covers = [&](const std::string& granted) { return plat::LeadsIntoFolder(name, granted); };
    const std::lock_guard guard(lock_);
    return std::any_of(moreFolders.begin(), moreFolders.end(), covers) ||
           std::any_of(names_.begin(), names_.end(), covers);
}
