// The list of a cache's entries, oldest first, and its form in the file "CACHE.INF".
#pragma once

#include "engine/net/loader/host_cache.h"

#include <functional>
#include <string_view>
#include <unordered_map>
#include <vector>

struct DeviceCacheEntry {
    uint32_t number = 0; // the name of its body's file
    uint32_t length = 0;
    ContentKind kind = ContentKind::Text;
    int64_t lastModified = 0;
    std::string key;      // empty: of an older program, and perhaps another file's
    uint32_t dialect = 0; // of the runtime that has stored it
    uint32_t checksum = 0;
    bool isOfUse = true;
};

class CacheIndex {
public:
    // Takes the records as far as they are whole.
    static CacheIndex Parse(std::string_view bytes);
    std::string Bytes() const;

    const std::vector<DeviceCacheEntry>& Entries() const { return entries_; }
    const DeviceCacheEntry* Find(const std::string& key) const;

    uint32_t TakeNumber() { return nextNumber_++; }
    void Append(DeviceCacheEntry entry);
    void MarkUseless(const std::string& key);

    // Both give the numbers of the entries that went.
    std::vector<uint32_t> RemoveIf(const std::function<bool(const DeviceCacheEntry&)>& goes);
    // Everything older than the entry with which the newer ones exceed the limit. 0: no limit.
    std::vector<uint32_t> Evict(uint64_t limit);

private:
    uint32_t nextNumber_ = 0;
    std::vector<DeviceCacheEntry> entries_;
    std::unordered_map<std::string, size_t> places_; // by key
};
