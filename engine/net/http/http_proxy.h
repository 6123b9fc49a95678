// Which requests go through a proxy.
#pragma once

#include "engine/net/url/host_and_port.h"
#include "engine/net/url/ozr_url.h"

inline constexpr char proxySignInHeader[] = "Proxy-Authorization";

// A test run has one proxy, its designer, behind which others can lie. This names the one that has asked, or
// for which a sign-in is.
inline constexpr char farProxyHeader[] = "YoxProxy";

struct HttpSignIn {
    std::string userName, password;

    bool operator==(const HttpSignIn&) const = default;
};

struct HttpProxy {
    bool isUsed = false;
    bool bypassesLocal = true; // servers of the local network are reached directly
    HostAndPort address;
    std::vector<std::string> bypassList;
    HttpSignIn signIn = {};    // until the user gives another one
    bool isTestServer = false; // of the designer. It knows no CONNECT, so https goes past it

    bool Serves(const OzrUrl& url) const;
};

// The bypass list that the variable "no_proxy" means. A name there stands for all below it, too.
std::vector<std::string> BypassListOf(std::string_view noProxy);

// An entry of a bypass list, such as "http://*.example:8080", "*intranet*", "10.0.0.0/8" or "<local>". The
// machine's name with its domain tells which hosts "<local>" means.
bool MatchBypass(std::string_view entry, const OzrUrl& url, const std::string& machineName);
