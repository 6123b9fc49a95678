#include "engine/net/http/known_sign_ins.h"

#include "engine/net/http/http_challenge.h"
#include "engine/net/http/ozr_http_response.h"
#include "engine/text/ignore_case.h"

using namespace http_status;

namespace {

std::pair<std::string, std::string> PlaceOf(const OzrUrl& server, const std::string& realm) {
    return {LowerCase(server.GetOrigin()), realm};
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
    guests.SignOut();
    const std::lock_guard guard(lock_);
    atServers_.clear();
}

Strangers KnownSignIns::StrangersAt(const OzrUrl& server, const std::optional<ScriptAsker>& asker) const {
    Strangers strangers;
    for (ScriptOrigin& each : asker ? asker->StrangersAt(server) : std::vector<ScriptOrigin>()) {
        const std::optional<bool> answer = guests.MayUse(server, each);
        if (!answer.value_or(false)) strangers.push_back({std::move(each), answer.has_value()});
    }
    return strangers;
}

Strangers KnownSignIns::StrangersAt(const OzrUrl& server, const std::string& realm,
                                    const std::optional<ScriptAsker>& asker) const {
    Strangers strangers = StrangersAt(server, asker);
    const std::optional<KnownSignIn> known = FindForServer(server, realm);
    if (strangers.empty() || !known) return strangers;
    const auto& [script, application] = known->typedFor;
    const bool runsStill = asker->application.IsSame(application);
    std::erase_if(strangers, [&](const Stranger& each) {
        return each.origin.IsSame(application) || (runsStill && each.origin.IsSame(script));
    });
    return strangers;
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

bool KnownSignIns::MayBeRefusalOfProxy(const HttpProxy& proxy, const OzrHttpResponse& response) {
    const std::optional<HttpChallenge> challenge = ChallengeIn(response);
    const std::string realm = challenge ? challenge->realm : "";
    const std::lock_guard guard(lock_);
    const auto [place, isFirst] = atProxies_.try_emplace(proxy.address.ToString());
    AtProxy& known = place->second;
    if (isFirst) known.isNew = !proxy.signIn.userName.empty(); // a setting can be wrong, too
    const bool wasNew = std::exchange(known.isNew, false);
    if (response.status == unknownToProxy) known.realm = realm;
    if (response.status != unauthorized) return response.status == unknownToProxy;
    const bool cameThrough = !response.GetHeader("Via").empty();
    return !cameThrough && (wasNew || (!realm.empty() && realm == known.realm));
}
