#include "engine/net/http/known_sign_ins.h"

#include "engine/net/http/http_challenge.h"
#include "engine/net/http/ozr_http_response.h"
#include "engine/text/ignore_case.h"

using namespace http_status;

namespace {

std::pair<std::string, std::string> PlaceOf(const OzrUrl& server, const std::string& realm) {
    return {LowerCase(server.GetOrigin()), realm};
}

bool IsSame(const ScriptOrigin& a, const ScriptOrigin& b) {
    return a.IsServer() ? a.Server().IsSameServer(b.Server()) : !b.IsServer();
}

std::pair<std::string, std::string> UsePlace(const OzrUrl& server, const ScriptOrigin& asker) {
    return {LowerCase(server.GetOrigin()), LowerCase(asker.ToString())};
}

} // namespace

void KnownSignIns::SetForServer(const OzrUrl& server, const std::string& realm, KnownSignIn known) {
    const std::lock_guard guard(lock_);
    atServers_[PlaceOf(server, realm)] = std::move(known);
}

void KnownSignIns::ForgetForServer(const OzrUrl& server, const std::string& realm,
                                   const HttpSignIn& refused) {
    const std::lock_guard guard(lock_);
    const auto found = atServers_.find(PlaceOf(server, realm));
    if (found != atServers_.end() && found->second.signIn == refused) atServers_.erase(found);
}

std::optional<KnownSignIn> KnownSignIns::FindForServer(const OzrUrl& server, const std::string& realm) const {
    const std::lock_guard guard(lock_);
    const auto found = atServers_.find(PlaceOf(server, realm));
    return found == atServers_.end() ? std::nullopt : std::optional(found->second);
}

void KnownSignIns::ForgetServers() {
    const std::lock_guard guard(lock_);
    atServers_.clear();
    uses_.clear();
}

SignInUse KnownSignIns::UseOf(const OzrUrl& server, const std::optional<ScriptOrigin>& asker) const {
    if (!asker || asker->Server().IsSameServer(server)) return SignInUse::Allowed;
    const std::lock_guard guard(lock_);
    const auto answer = uses_.find(UsePlace(server, *asker));
    if (answer == uses_.end()) return SignInUse::Unasked;
    return answer->second ? SignInUse::Allowed : SignInUse::Refused;
}

void KnownSignIns::SetUse(const OzrUrl& server, const ScriptOrigin& asker, bool isAllowed) {
    const std::lock_guard guard(lock_);
    uses_[UsePlace(server, asker)] = isAllowed;
}

SignInUse KnownSignIns::UseOf(const OzrUrl& server, const std::string& realm,
                              const std::optional<ScriptOrigin>& asker) const {
    const std::optional<KnownSignIn> known = FindForServer(server, realm);
    const bool isItsOwn = known && asker && IsSame(known->typedFor, *asker);
    return isItsOwn ? SignInUse::Allowed : UseOf(server, asker);
}

void KnownSignIns::SetForProxy(const HostAndPort& proxy, HttpSignIn signIn) {
    const std::lock_guard guard(lock_);
    AtProxy& known = atProxies_[proxy.ToString()];
    known.isNew = !signIn.userName.empty() && known.signIn != signIn; // who repeats it is sure of it
    known.signIn = std::move(signIn);
}

std::optional<HttpSignIn> KnownSignIns::FindForProxy(const HostAndPort& proxy) const {
    const std::lock_guard guard(lock_);
    const auto found = atProxies_.find(proxy.ToString());
    return found == atProxies_.end() ? std::nullopt : found->second.signIn;
}

bool KnownSignIns::IsRefusalOfProxy(const HostAndPort& proxy, const OzrHttpResponse& response) {
    const std::optional<HttpChallenge> challenge = ChallengeIn(response);
    const std::string realm = challenge ? challenge->realm : "";
    const std::lock_guard guard(lock_);
    AtProxy& known = atProxies_[proxy.ToString()];
    const bool wasNew = std::exchange(known.isNew, false);
    if (response.status == unknownToProxy) known.realm = realm;
    if (response.status != unauthorized) return response.status == unknownToProxy;
    const bool cameThrough = !response.GetHeader("Via").empty();
    return !cameThrough && (wasNew || (!realm.empty() && realm == known.realm));
}
