// The sessions of a host: one for each scheme, host and port, so that cookies and sign-in are shared by all
// requests.
#pragma once

#include "engine/net/http/ozr_http_session.h"

class HttpSessionRegistry {
public:
    explicit HttpSessionRegistry(const OzrHttpSettings& settings) : settings_(settings) {}
    ~HttpSessionRegistry() { DeleteSessions(); }

    // Made at the first request; null for schemes other than http, https and file.
    std::shared_ptr<OzrHttpSession> GetSession(const OzrUrl& url);
    std::shared_ptr<OzrHttpSession> GetPrimarySession() const; // the first one made, null until then

    // A session of the caller's own, for requests that run beside others.
    std::shared_ptr<OzrHttpSession> CloneSession(const OzrHttpSession& session) const {
        return settings_.CloneSession(session);
    }
    std::shared_ptr<OzrHttpSession> CloneSessionFor(const OzrUrl& url);

    const OzrHttpSettings& Settings() const { return settings_; }

    void CloseConnections(); // what is running fails, from any thread
    void DeleteSessions();   // cookies are gone; what is running fails
    void ForgetSignIns();    // the user has to tell the servers again, but not the proxy

private:
    const OzrHttpSettings settings_;
    mutable std::mutex lock_;
    std::vector<std::pair<OzrUrl, std::shared_ptr<OzrHttpSession>>>
        sessions_; // by the URL they were made for
};
