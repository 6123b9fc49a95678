// What all requests of a host have in common; sessions are made from it and keep a copy.
#pragma once

#include "engine/net/http/http_proxy.h"

#include <chrono>
#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <string>

class ClientCertificates;
class KnownSignIns;
class OzrHttpSession;
class TlsTrust;

// What a peer may make this side hold; more is an error.
struct HttpLimits {
    size_t longestLine = 64 << 10;
    size_t mostHeaders = 1000; // of one message, interim answers counted in
    uint64_t longestBody = 256 << 20;
};

class OzrHttpSettings {
public:
    explicit OzrHttpSettings(std::string agent, std::string version = "HTTP/1.1");

    // For the server of the URL, with a copy of these settings.
    std::shared_ptr<OzrHttpSession> CreateSession(const OzrUrl& url) const;

    // For the same server, with the other's cookies, sign-in and proxy. Nothing is shared afterwards.
    std::shared_ptr<OzrHttpSession> CloneSession(const OzrHttpSession& session) const;

    // Read from the system at the first use.
    const TlsTrust& GetTrust() const;

    KnownSignIns& SignIns() const { return *signIns_; } // shared by all copies of these settings
    const std::shared_ptr<ClientCertificates>& Certificates() const { return certificates_; } // shared, too

    std::string userAgent;
    std::string httpVersion;
    std::string accept; // of requests that name no types themselves; empty: no such header
    bool followsRedirects = false;
    bool canAskForCertificate = false; // else the first one that fits and needs no passphrase is shown
    HttpProxy proxy;
    std::function<HttpProxy(const OzrUrl&)> chooseProxy; // for each request, in place of that one; any thread
    HttpLimits limits;
    std::chrono::milliseconds connectTime = std::chrono::seconds(60); // look-up, connection and TLS, each
    std::chrono::milliseconds lineTime = std::chrono::seconds(60);    // each wait for a part of a line
    std::chrono::milliseconds bodyTime = std::chrono::seconds(10);    // each wait for a part of a body
    std::optional<std::chrono::milliseconds> sendTime;                // none: as for a line

private:
    struct SharedTrust;
    std::shared_ptr<SharedTrust> trust_;
    std::shared_ptr<KnownSignIns> signIns_;
    std::shared_ptr<ClientCertificates> certificates_;
};
