// The archives that a loader has mounted, in their order: the first one that fits answers.
#pragma once

#include "engine/net/loader/ozr_archive_target.h"

#include <mutex>

class OzrArchiveSet {
public:
    size_t Add(std::unique_ptr<OzrArchiveTarget> archive); // how many there are now
    void Remove(const OzrArchiveTarget& archive);
    void Clear();

    bool Has(const OzrUrl& url) const;
    std::optional<OzaInfo> GetInfo(const OzrUrl& url); // of the archive that was loaded from there

    // For a request below an archive's URL; null when the host has to answer.
    std::unique_ptr<IOzrResponse> FindResponse(const OzrUrl& url);

private:
    OzrArchiveTarget* FindByUrl(const OzrUrl& url) const;

    mutable std::mutex lock_; // background requests read archives, too
    std::vector<std::unique_ptr<OzrArchiveTarget>> archives_;
};
