#include "engine/net/http/ozr_http_settings.h"

#include "engine/net/http/known_sign_ins.h"
#include "engine/net/http/ozr_http_session.h"
#include "engine/net/sockets/tls.h"

#include <mutex>

struct OzrHttpSettings::SharedTrust {
    std::once_flag isRead;
    std::unique_ptr<TlsTrust> trust;
};

OzrHttpSettings::OzrHttpSettings(std::string agent, std::string version)
    : userAgent(std::move(agent)),
      httpVersion(std::move(version)),
      trust_(std::make_shared<SharedTrust>()),
      signIns_(std::make_shared<KnownSignIns>()),
      certificates_(std::make_shared<ClientCertificates>()) {}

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
