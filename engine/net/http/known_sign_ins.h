// What the user has told servers and proxies. It stays in memory, and counts for all sessions of a host.
#pragma once

#include "engine/net/http/http_proxy.h"

#include <map>
#include <mutex>
#include <optional>

class OzrHttpResponse;

class KnownSignIns {
public:
    // A server can ask for several, each for a realm of its own.
    void SetForServer(const OzrUrl& server, const std::string& realm, HttpSignIn signIn);
    void ForgetForServer(const OzrUrl& server, const std::string& realm);
    std::optional<HttpSignIn> FindForServer(const OzrUrl& server, const std::string& realm) const;
    void ForgetServers();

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
    std::map<std::pair<std::string, std::string>, HttpSignIn> atServers_; // by origin and realm
    std::map<std::string, AtProxy> atProxies_;
};

// Of the name and password that a 401 or a 407 asks for; none when it takes no such thing.
std::optional<std::string> BasicRealm(const OzrHttpResponse& response);
