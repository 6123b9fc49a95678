#include "engine/io/files/virtual_tree.h"

#include "engine/io/files/virtual_path.h"
#include "engine/text/ignore_case.h"
#include "platform/base/files/file_names.h"
#include "platform/base/files/real_place.h"

#include <algorithm>
#include <filesystem>

namespace fs = std::filesystem;

const VirtualTree::Mount* VirtualTree::FindMount(std::string_view point) const {
    const auto found = std::find_if(mounts_.begin(), mounts_.end(),
                                    [&](const Mount& each) { return EqualsIgnoreCase(each.point, point); });
    return found == mounts_.end() ? nullptr : &*found;
}

void VirtualTree::Remove(const Mount& mount) {
    mounts_.erase(mounts_.begin() + (&mount - mounts_.data()));
}

std::optional<std::string> VirtualTree::ToDisk(std::string_view path) const {
    const Mount* longest = nullptr;
    for (const Mount& each : mounts_)
        if (IsPathAtOrBelow(path, each.point) && (!longest || each.point.size() > longest->point.size()))
            longest = &each;
    const std::string& base = longest ? longest->folder : root_;
    if (base.empty()) return {};
    std::string name = base;
    // Part by part, so that a damaged character cannot swallow the slash behind it.
    for (const std::string_view part : SplitPath(path.substr(longest ? longest->point.size() : 0)))
        if (!part.empty()) name += "/" + plat::Utf8FromName(part);
    name = plat::SpellAsOnDisk(name);
    return plat::LeadsIntoFolder(name, base) ? std::optional(name) : std::nullopt;
}

bool VirtualTree::Covers(const std::string& diskName) const {
    return plat::LeadsIntoFolder(diskName, root_) ||
           std::any_of(mounts_.begin(), mounts_.end(),
                       [&](const Mount& each) { return plat::LeadsIntoFolder(diskName, each.folder); });
}

bool VirtualTree::IsFixed(const std::string& diskName) const {
    const auto isSame = [&](const std::string& folder) {
        return plat::LeadsIntoFolder(diskName, folder) && plat::LeadsIntoFolder(folder, diskName);
    };
    return isSame(root_) || std::any_of(mounts_.begin(), mounts_.end(),
                                        [&](const Mount& each) { return isSame(each.folder); });
}
