// The answers of servers on disk, shared by all of the user's runtimes. It judges nothing: an entry stays
// until it is replaced, removed or pushed out. For any thread.
#pragma once

#include "device/cache/cache_index.h"
#include "platform/base/files/descriptor.h"

#include <mutex>
#include <string_view>

class DeviceCache : public IHostCache {
public:
    // Its folder is "cache.v4" below the root. A size of 0 is no limit. False: nothing can be kept there.
    bool Open(const std::string& root, int megabytes);

    std::optional<CacheEntry> Lookup(const CachePlace& place) override;
    bool Store(const CachePlace& place, const std::string& lastModified, const CacheEntry& entry) override;
    void MarkUseless(const CachePlace& place) override;
    void Delete(const CachePlace& place, bool isPrefix) override;
    int64_t NewestTime(const std::string& host, int32_t port) override;

    // Somebody has signed in at the server. Unless he was the last one there, what that has told users who
    // had signed in goes: workers share a device.
    void OnSignedIn(const std::string& host, int32_t port, const std::string& userName);

    static std::string MakeKey(const CachePlace& place); // of what is for every reader

    // Compiled code holds the texts of one language and the rules of one target. Code that a runtime of
    // another dialect has stored is a miss. To be set before the first use.
    uint32_t dialect = 0;

private:
    class Turn;

    const DeviceCacheEntry* Find(const CachePlace& place) const;
    bool ReadIndex();
    bool IsCurrent(uint32_t serial) const;
    bool Commit(const std::vector<uint32_t>& gone);
    bool Wipe();
    void Drop(const std::function<bool(const DeviceCacheEntry&)>& goes);
    [[nodiscard]] bool Replace(const std::string& name, std::string_view bytes, bool mustLast = false) const;
    std::string PathOf(const std::string& name) const { return folder_ + '/' + name; }

    std::mutex mutex_;
    std::string folder_;
    uint64_t limit_ = 0;
    CacheIndex index_;
    // What the index in memory was made from. While the file is open, no other can have its identity.
    plat::Descriptor indexFile_;
    uint32_t serial_ = 0;
};
