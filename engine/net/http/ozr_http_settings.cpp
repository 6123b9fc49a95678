#include "engine/net/http/ozr_http_settings.h"

#include "engine/net/http/ozr_http_session.h"
#include "engine/net/sockets/tls.h"

#include <map>
#include <mutex>

struct OzrHttpSettings::SharedTrust {
    std::once_flag isRead;
    std::unique_ptr<TlsTrust> trust;
};

struct OzrHttpSettings::ProxySignIns {
    std::mutex lock;
    std::map<std::string, HttpSignIn> byAddress;
};

OzrHttpSettings::OzrHttpSettings(std::string agent, std::string version)
    : userAgent(std::move(agent)),
      httpVersion(std::move(version)),
      trust_(std::make_shared<SharedTrust>()),
      proxySignIns_(std::make_shared<ProxySignIns>()) {}

std::shared_ptr<OzrHttpSession> OzrHttpSettings::CreateSession(const OzrUrl& url) const {
    return std::make_shared<OzrHttpSession>(*this, url);
}

std::shared_ptr<OzrHttpSession> OzrHttpSettings::CloneSession(const OzrHttpSession& session) const {
    std::shared_ptr<OzrHttpSession> clone = CreateSession(session.GetBaseUrl());
    clone->CopyFrom(session);
    return clone;
}

const TlsTrust& OzrHttpSettings::GetTrust() const {
    std::call_once(trust_->isRead, [this] { trust_->trust = std::make_unique<TlsTrust>(); });
    return *trust_->trust;
}

void OzrHttpSettings::SetProxySignIn(const HostAndPort& address, HttpSignIn signIn) const {
    const std::lock_guard guard(proxySignIns_->lock);
    proxySignIns_->byAddress[address.ToString()] = std::move(signIn);
}

HttpSignIn OzrHttpSettings::GetProxySignIn(const HttpProxy& used) const {
    const std::lock_guard guard(proxySignIns_->lock);
    const auto found = proxySignIns_->byAddress.find(used.address.ToString());
    return found == proxySignIns_->byAddress.end() ? used.signIn : found->second;
}
