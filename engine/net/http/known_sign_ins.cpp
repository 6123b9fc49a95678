#include "engine/net/http/known_sign_ins.h"

#include "engine/text/ignore_case.h"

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

void KnownSignIns::SetForProxy(const std::string& address, SignInAtProxy given) {
    const std::lock_guard guard(lock_);
    atProxies_[address] = std::move(given);
}

// Whoever has cancelled goes on with what the settings say: a server may have asked in the proxy's name.
SignInAtProxy KnownSignIns::FindForProxy(const HttpProxy& proxy) const {
    const std::lock_guard guard(lock_);
    const auto found = atProxies_.find(proxy.address.ToString());
    SignInAtProxy known = found == atProxies_.end() ? SignInAtProxy() : found->second;
    if (known.signIn.userName.empty()) known.signIn = proxy.signIn;
    return known;
}
