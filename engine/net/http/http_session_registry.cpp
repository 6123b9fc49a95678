#include "engine/net/http/http_session_registry.h"

#include "engine/net/http/known_sign_ins.h"

std::shared_ptr<OzrHttpSession> HttpSessionRegistry::GetSession(const OzrUrl& url) {
    if (!url.IsHttp() && url.GetScheme() != UrlScheme::File) return nullptr;
    const std::lock_guard guard(lock_);
    for (const auto& [server, session] : sessions_)
        if (server.IsSameServer(url)) return session;
    const std::shared_ptr<OzrHttpSession> made = settings_.CreateSession(url);
    made->findNeighbour = [this](const OzrUrl& other) { return GetSession(other); };
    return sessions_.emplace_back(url, made).second;
}

std::shared_ptr<OzrHttpSession> HttpSessionRegistry::GetPrimarySession() const {
    const std::lock_guard guard(lock_);
    return sessions_.empty() ? nullptr : sessions_.front().second;
}

std::shared_ptr<OzrHttpSession> HttpSessionRegistry::CloneSessionFor(const OzrUrl& url) {
    const std::shared_ptr<OzrHttpSession> session = GetSession(url);
    return session ? CloneSession(*session) : nullptr;
}

void HttpSessionRegistry::CloseConnections() {
    const std::lock_guard guard(lock_);
    for (const auto& [server, session] : sessions_) session->GiveUp();
}

void HttpSessionRegistry::ForgetSignIns() {
    settings_.SignIns().ForgetServers();
    settings_.Certificates()->ForgetChoices();
    DeleteSessions();
}

void HttpSessionRegistry::DeleteSessions() {
    const std::lock_guard guard(lock_);
    for (const auto& [server, session] : sessions_) session->StartAnew();
    sessions_.clear();
}
