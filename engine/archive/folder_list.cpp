#include "engine/archive/folder_list.h"

#include "engine/text/ignore_case.h"

#include <dirent.h>
#include <sys/stat.h>

#include <algorithm>
#include <cerrno>
#include <memory>
#include <string_view>

namespace {

FolderEntry::Kind KindOf(const std::string& folder, const dirent& entry) {
    if (entry.d_type == DT_REG) return FolderEntry::Kind::File;
    if (entry.d_type == DT_DIR) return FolderEntry::Kind::Folder;
    struct stat status;
    // A link that leads nowhere counts as a file, which then cannot be opened.
    if (stat((folder + '/' + entry.d_name).c_str(), &status) != 0 || S_ISREG(status.st_mode))
        return FolderEntry::Kind::File;
    return S_ISDIR(status.st_mode) ? FolderEntry::Kind::Folder : FolderEntry::Kind::Other;
}

bool ComesBefore(const FolderEntry& a, const FolderEntry& b) {
    const auto before = [](char x, char y) {
        return static_cast<unsigned char>(ToLowerAscii(x)) < static_cast<unsigned char>(ToLowerAscii(y));
    };
    if (std::lexicographical_compare(a.name.begin(), a.name.end(), b.name.begin(), b.name.end(), before))
        return true;
    if (std::lexicographical_compare(b.name.begin(), b.name.end(), a.name.begin(), a.name.end(), before))
        return false;
    return a.name < b.name;
}

} // namespace

std::optional<std::vector<FolderEntry>> ListFolder(const std::string& folder) {
    const std::unique_ptr<DIR, int (*)(DIR*)> stream(opendir(folder.c_str()), closedir);
    if (!stream) return {};
    std::vector<FolderEntry> entries;
    const auto next = [&] {
        errno = 0; // the end and a failure both give null
        return readdir(stream.get());
    };
    while (const dirent* entry = next()) {
        const std::string_view name = entry->d_name;
        if (name != "." && name != "..") entries.push_back({std::string(name), KindOf(folder, *entry)});
    }
    if (errno != 0) return {};
    std::sort(entries.begin(), entries.end(), ComesBefore);
    return entries;
}

FolderTrail::FolderTrail(const std::string& folder, const FolderTrail* above) : above_(above) {
    struct stat status;
    if (stat(folder.c_str(), &status) != 0) return;
    device_ = status.st_dev;
    number_ = status.st_ino;
}

bool FolderTrail::IsLoop() const {
    for (const FolderTrail* folder = above_; folder; folder = folder->above_)
        if (folder->device_ == device_ && folder->number_ == number_) return true;
    return false;
}
