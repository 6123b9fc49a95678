// A host's cache that tests can look into.
#pragma once

#include "engine/net/loader/host_cache.h"

#include <map>

class MemoryCache : public IHostCache {
public:
    std::optional<CacheEntry> Lookup(const CachePlace& place) override {
        const auto found = entries.find(KeyOf(place));
        return found == entries.end() ? std::nullopt : std::optional(found->second);
    }
    bool Store(const CachePlace& place, const std::string&, const CacheEntry& entry) override {
        if (!isFull) entries[KeyOf(place)] = entry;
        return !isFull;
    }
    void MarkUseless(const CachePlace& place) override {
        if (const auto found = entries.find(KeyOf(place)); found != entries.end())
            found->second.isOfUse = false;
    }
    void Delete(const CachePlace& place, bool isPrefix) override {
        std::erase_if(entries, [&](const auto& each) {
            const std::string wanted = place.host + place.path;
            return isPrefix ? each.first.starts_with(wanted) : each.first == wanted;
        });
    }
    int64_t NewestTime(const std::string&, int32_t) override { return 7; }

    std::map<std::string, CacheEntry> entries;
    bool isFull = false;

private:
    static std::string KeyOf(const CachePlace& place) {
        return (place.isSecure ? "https:" : "") + place.host + place.path +
               (place.isPersonal ? " for " + place.reader : "");
    }
};
