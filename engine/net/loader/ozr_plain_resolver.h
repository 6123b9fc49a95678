// A resolver for hosts without a cache of their own: files from the disk, http and https from the network.
#pragma once

#include "engine/net/http/http_session_registry.h"
#include "engine/net/loader/context_request_host.h"
#include "engine/net/loader/request_resolver.h"

class OzrPlainResolver : public IOzrRequestResolver {
public:
    // Both must outlive the resolver.
    OzrPlainResolver(HttpSessionRegistry& sessions, ContextRequestHost& host)
        : sessions_(sessions), host_(host) {}

    std::unique_ptr<IOzrRequestTarget> Resolve(const std::string& method, const OzrUrl& url,
                                               OzrContext* context) override;
    void Reset() override { sessions_.DeleteSessions(); }

private:
    HttpSessionRegistry& sessions_;
    ContextRequestHost& host_;
};
