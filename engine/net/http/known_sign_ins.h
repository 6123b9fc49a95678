// What the user has told servers and proxies. It stays in memory, and counts for all sessions of a host.
#pragma once

#include "engine/net/http/http_proxy.h"
#include "engine/net/sockets/client_certificates.h"
#include "engine/net/url/guest_book.h"

#include <functional>
#include <map>
#include <mutex>
#include <optional>

// At a server.
struct KnownSignIn {
    HttpSignIn signIn;
    ScriptAsker typedFor;
};

struct SignInAtProxy {
    HttpSignIn signIn;
    std::string farProxy = {}; // behind the designer, if it is for one of these
};

class KnownSignIns {
public:
    // A server can ask for several, each for a realm of its own.
    void SetForServer(const OzrUrl& server, const std::string& realm, KnownSignIn known);
    // Unless the user has named another one meanwhile.
    void ForgetForServer(const OzrUrl& server, const std::string& realm, const HttpSignIn& refused);
    std::optional<KnownSignIn> FindForServer(const OzrUrl& server, const std::string& realm) const;
    void ForgetServers();
    // A server has answered somebody who had signed in. On any thread; to be set before the first request.
    std::function<void(const OzrUrl& server, const std::string& userName)> onSignedIn;

    // Who of them lacks the user's leave. Who asks for no script needs none.
    Strangers StrangersAt(const OzrUrl& server, const std::optional<ScriptAsker>& asker) const;
    // The same for one realm. The application for which the user has signed in there may use that.
    Strangers StrangersAt(const OzrUrl& server, const std::string& realm,
                          const std::optional<ScriptAsker>& asker) const;
    GuestBook guests;

    void SetForProxy(const std::string& address, SignInAtProxy given);
    SignInAtProxy FindForProxy(const HttpProxy& proxy) const;

private:
    using Place = std::pair<std::string, std::string>; // origin and realm

    mutable std::mutex lock_;
    std::map<Place, KnownSignIn> atServers_;
    std::map<std::string, SignInAtProxy> atProxies_;
};
