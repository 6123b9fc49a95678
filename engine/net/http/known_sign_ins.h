// What the user has told servers and proxies. It stays in memory, and counts for all sessions of a host.
#pragma once

#include "engine/net/http/http_proxy.h"
#include "engine/net/sockets/client_certificates.h"

#include <map>
#include <mutex>
#include <optional>

class OzrHttpResponse;

// At a server.
struct KnownSignIn {
    HttpSignIn signIn;
    ScriptOrigin typedFor; // whose application has asked for it
};

class KnownSignIns {
public:
    // A server can ask for several, each for a realm of its own.
    void SetForServer(const OzrUrl& server, const std::string& realm, KnownSignIn known);
    // Unless the user has named another one meanwhile.
    void ForgetForServer(const OzrUrl& server, const std::string& realm, const HttpSignIn& refused);
    std::optional<KnownSignIn> FindForServer(const OzrUrl& server, const std::string& realm) const;
    void ForgetServers();

    // A server's own applications need no leave, nor does who asks for no script.
    SignInUse UseOf(const OzrUrl& server, const std::optional<ScriptOrigin>& asker) const;
    void SetUse(const OzrUrl& server, const ScriptOrigin& asker, bool isAllowed); // as the user has said
    // The same for one realm. Who has made the user sign in there may use that.
    SignInUse UseOf(const OzrUrl& server, const std::string& realm,
                    const std::optional<ScriptOrigin>& asker) const;

    void SetForProxy(const HostAndPort& proxy, HttpSignIn signIn);
    std::optional<HttpSignIn> FindForProxy(const HostAndPort& proxy) const;

    // Whether the proxy itself has answered so, since it does not know the user. Some say 407 only to those
    // who name nobody, and 401, like a server, after a wrong password.
    bool IsRefusalOfProxy(const HostAndPort& proxy, const OzrHttpResponse& response);

private:
    struct AtProxy {
        std::optional<HttpSignIn> signIn;
        std::string realm;
        bool isNew = false; // no answer has come since
    };

    mutable std::mutex lock_;
    std::map<std::pair<std::string, std::string>, KnownSignIn> atServers_; // by origin and realm
    std::map<std::pair<std::string, std::string>, bool> uses_;             // by origin and asker
    std::map<std::string, AtProxy> atProxies_;
};
