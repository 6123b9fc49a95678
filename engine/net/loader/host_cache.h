// What a host with a cache on disk does for the loader.
#pragma once

#include <cstdint>
#include <optional>
#include <string>

// How a cached answer is used.
enum class ContentKind : int32_t { Text = 0, Script = 1, Data = 2, Archive = 3 };

struct CacheEntry {
    ContentKind kind = ContentKind::Text;
    std::string bytes;   // of a script: its compiled code
    bool isOfUse = true; // so far as is known
};

// Entries lie under host, port and path; files of this machine under the host "_localfile". What came over
// http is never given out for https, and what a server has told a user who had signed in, only to the
// applications of the reader that has fetched it.
struct CachePlace {
    std::string host;
    int32_t port = -1;
    std::string path;
    bool isSecure = false;
    std::string reader{};
    bool isPersonal = false; // for Store
};

class IHostCache {
public:
    virtual ~IHostCache() = default;
    virtual std::optional<CacheEntry> Lookup(const CachePlace& place) = 0;
    virtual bool Store(const CachePlace& place, const std::string& lastModified, const CacheEntry& entry) = 0;
    virtual void MarkUseless(const CachePlace& place) = 0;
    // The entry of the path, or every one that begins with it, of http and https. An empty host or path
    // stands for all.
    virtual void Delete(const CachePlace& place, bool isPrefix) = 0;
    // The latest Last-Modified of a server's entries, in seconds since 1970; 0: it has none.
    virtual int64_t NewestTime(const std::string& host, int32_t port) = 0;
};
