#include "engine/io/files/file_proposal.h"

#include "platform/base/files/files.h"
#include "platform/base/files/real_place.h"

#include <algorithm>
#include <filesystem>

namespace fs = std::filesystem;

// Every folder with a "HEAD" can be a repository of git, also one without a ".git".
bool HasHiddenPart(const std::string& path) {
    const fs::path parts(path);
    return std::any_of(parts.begin(), parts.end(),
                       [](const fs::path& part) { return part.native().starts_with('.') || part == "HEAD"; });
}

// A relative name counts from where the dialog opens, which the user has chosen. The dialog reads a quotation
// mark as the beginning of another name.
std::string ProposedFile(std::string diskName, const std::vector<std::string>& ownFolders) {
    std::erase(diskName, '"');
    const auto owns = [&](const std::string& folder) { return plat::LeadsIntoFolder(diskName, folder); };
    const std::string place = diskName.starts_with('/') ? plat::RealPlace(diskName) : diskName;
    const bool isHidden = HasHiddenPart(place) || (place.empty() && !diskName.empty());
    const std::string name = fs::path(diskName).filename();
    const bool isNameHidden = HasHiddenPart(name);
    if (!isHidden || (!isNameHidden && std::ranges::any_of(ownFolders, owns))) return diskName;
    return plat::HomeFolder() + '/' + (isNameHidden ? "" : name);
}
