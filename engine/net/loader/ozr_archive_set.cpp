#include "engine/net/loader/ozr_archive_set.h"

#include "engine/net/url/path_parts.h"
#include "engine/text/ignore_case.h"

#include <algorithm>

size_t OzrArchiveSet::Add(std::unique_ptr<OzrArchiveTarget> archive) {
    const std::lock_guard guard(lock_);
    archives_.push_back(std::move(archive));
    return archives_.size();
}

void OzrArchiveSet::Remove(const OzrArchiveTarget& archive) {
    const std::lock_guard guard(lock_);
    std::erase_if(archives_, [&](const auto& each) { return each.get() == &archive; });
}

void OzrArchiveSet::Clear() {
    const std::lock_guard guard(lock_);
    archives_.clear();
}

OzrArchiveTarget* OzrArchiveSet::FindByUrl(const OzrUrl& url) const {
    for (const auto& each : archives_)
        if (each->GetUrl().IsSame(url)) return each.get();
    return nullptr;
}

bool OzrArchiveSet::Has(const OzrUrl& url) const {
    const std::lock_guard guard(lock_);
    return FindByUrl(url) != nullptr;
}

std::optional<OzaInfo> OzrArchiveSet::GetInfo(const OzrUrl& url) {
    const std::lock_guard guard(lock_);
    OzrArchiveTarget* archive = FindByUrl(url);
    const OzaInfo* info = archive ? archive->GetInfo() : nullptr;
    return info ? std::optional(*info) : std::nullopt;
}

std::unique_ptr<IOzrResponse> OzrArchiveSet::FindResponse(const OzrUrl& url) {
    const std::string& path = url.GetPath();
    std::string folder, name;
    SplitPath(path, folder, name);
    const std::lock_guard guard(lock_);
    for (const auto& each : archives_) {
        if (!each->GetUrl().IsSameServer(url)) continue;
        const std::string& root = each->GetUrl().GetPath();
        if (EqualsIgnoreCase(root, folder)) return each->Send(name);
        const bool isBelow = folder.size() > root.size() && EqualsIgnoreCaseN(folder, root, root.size()) &&
                             (folder[root.size()] == '/' || folder[root.size()] == '\\');
        if (!isBelow) continue;
        // Another archive or the host may have what this one lacks.
        if (auto response = each->Send(path.substr(root.size() + 1)); response && response->status == 200)
            return response;
    }
    return nullptr;
}
