// The host's cache as the loader uses it: for GET requests of a kind, while no debugger is attached.
#pragma once

#include "engine/net/loader/ozr_request.h"

#include <optional>

class OzrContext;

class RequestCache {
public:
    explicit RequestCache(OzrContext& context) : context_(context) {}

    bool Answer(const OzrRequest& request, LoadedFile& file);      // false: it has nothing for it
    bool Store(const OzrRequest& request, const LoadedFile& file); // true also when there is nothing to keep
    void Delete(const std::string& host, int32_t port, const std::string& path); // "*" ends a prefix
    std::optional<int64_t> NewestTime(const OzrUrl& server) const; // of its entries; none: no cache

    IHostCache* host = nullptr; // null: off

private:
    bool Serves(const OzrRequest& request) const;
    CachePlace PlaceFor(const LoadedFile& file) const;

    OzrContext& context_;
};
