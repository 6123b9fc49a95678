// A resolver for hosts without a cache of their own: files from the disk, http and https from the network.
#pragma once

#include "engine/net/http/http_session_registry.h"
#include "engine/net/loader/request_resolver.h"

// What the resolver needs of the machine whose requests it serves.
class IOzrRequestHost {
public:
    virtual ~IOzrRequestHost() = default;

    // Turns the script's values into form fields. False, with an error raised, for values that cannot be
    // sent.
    virtual bool ToFormFields(int count, const OzrData* values, std::vector<OzrUrlParam>& fields) = 0;

    virtual void OnTransfer(bool /*begins*/) {} // for a sign on the screen
    virtual const plat::StopSignal* GetStopSignal() { return nullptr; }
};

class OzrPlainResolver : public IOzrRequestResolver {
public:
    // Both must outlive the resolver.
    OzrPlainResolver(HttpSessionRegistry& sessions, IOzrRequestHost& host)
        : sessions_(sessions), host_(host) {}

    std::unique_ptr<IOzrRequestTarget> Resolve(const std::string& method, const OzrUrl& url,
                                               const std::string& userName, const std::string& password,
                                               OzrContext* context) override;
    void Reset() override { sessions_.DeleteSessions(); }

private:
    HttpSessionRegistry& sessions_;
    IOzrRequestHost& host_;
};
