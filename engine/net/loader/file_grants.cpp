#include "engine/net/loader/file_grants.h"

#include <algorithm>
#include <filesystem>

namespace fs = std::filesystem;

namespace {

bool IsAtOrBelow(const fs::path& real, const std::string& granted) {
    if (granted.empty()) return false;
    std::error_code error;
    fs::path root = fs::weakly_canonical(granted, error);
    if (!root.has_filename()) root = root.parent_path(); // "folder/" is "folder"
    return !error && std::mismatch(root.begin(), root.end(), real.begin(), real.end()).first == root.end();
}

} // namespace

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
    std::error_code error;
    const fs::path real = fs::weakly_canonical(name, error);
    if (error || name.empty()) return false;
    const auto covers = [&](const std::string& granted) { return IsAtOrBelow(real, granted); };
    const std::lock_guard guard(lock_);
    return std::any_of(moreFolders.begin(), moreFolders.end(), covers) ||
           std::any_of(names_.begin(), names_.end(), covers);
}
