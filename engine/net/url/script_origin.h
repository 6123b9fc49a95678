// Whose a script, an archive or data is: the server that has answered, by scheme, host and port. All files of
// this machine are one origin.
#pragma once

#include "engine/net/url/ozr_url.h"

#include <vector>

class ScriptOrigin {
public:
    ScriptOrigin() = default; // of what has no URL
    explicit ScriptOrigin(const OzrUrl& url);

    bool IsServer() const { return server_.IsHttp(); }
    bool IsSecure() const { return server_.GetScheme() == UrlScheme::Https; }
    const OzrUrl& Server() const { return server_; } // without a path
    bool IsSame(const ScriptOrigin& other) const {
        return IsServer() ? server_.IsSameServer(other.server_) : !other.IsServer();
    }

    // As people write it: "https://host:8443". Empty for this machine.
    std::string ToString() const;

    // The name of its folder and of its settings. No two origins share one.
    std::string StoreName() const;
    // What an https origin shared with http before it got a name of its own; empty for all others.
    std::string FormerStoreName() const;

private:
    OzrUrl server_;
};

std::string NamesOf(const std::vector<ScriptOrigin>& servers); // for people

// Who wants something: a script, and the application for which it runs.
struct ScriptAsker {
    ScriptOrigin script, application;

    std::vector<ScriptOrigin> Servers() const; // the application's first; none: all is of this machine
    // Those of the two that are not the server's own.
    std::vector<ScriptOrigin> StrangersAt(const OzrUrl& server) const;
    std::string ToString() const { return NamesOf(Servers()); }
};
