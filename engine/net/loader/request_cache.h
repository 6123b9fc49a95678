// The host's cache as the loader uses it: for GET requests of a kind, while no debugger is attached. What it
// has is never asked for again, unless it was of no use.
#pragma once

#include "engine/net/loader/ozr_request.h"

#include <functional>
#include <optional>
#include <set>

class OzrContext;

class RequestCache {
public:
    explicit RequestCache(OzrContext& context) : context_(context) {}

    std::optional<LoadedFile> Answer(const OzrRequest& request, const OzrUrl& url);
    bool Store(const OzrRequest& request, const LoadedFile& file); // true also when there is nothing to keep
    void Delete(const std::string& host, int32_t port, const std::string& path); // "*" ends a prefix
    std::optional<int64_t> NewestTime(const OzrUrl& server) const; // of its entries; none: no cache

    // Whoever cannot use a file says so, wherever it has come from.
    void MarkUseless(LoadedFile& file);
    // For what may only show later, on any thread. None when the cache is off.
    std::function<void()> MarkerFor(const OzrUrl& url) const;
    // Whether a server might have a better one: each application asks once, for each version that it misses
    // too, and not when servers are away.
    bool ShouldAskFor(const OzrRequest& request, const LoadedFile& kept) const;
    void OnAsked(const OzrRequest& request, const OzrUrl& url, int statusOrError);
    void Reset(); // another application begins

    IHostCache* host = nullptr; // null: off

private:
    bool Serves(const OzrRequest& request) const;
    CachePlace PlaceFor(const LoadedFile& file) const;

    OzrContext& context_;
    std::set<std::string> asked_; // URLs, with the version
    bool isServerAway_ = false;
};
