#include "engine/net/http/known_sign_ins.h"

#include "engine/net/http/ozr_http_response.h"
#include "engine/text/ignore_case.h"

using namespace http_status;

namespace {

std::pair<std::string, std::string> PlaceOf(const OzrUrl& server, const std::string& realm) {
    return {LowerCase(server.GetOrigin()), realm};
}

} // namespace

void KnownSignIns::SetForServer(const OzrUrl& server, const std::string& realm, HttpSignIn signIn) {
    const std::lock_guard guard(lock_);
    atServers_[PlaceOf(server, realm)] = std::move(signIn);
}

void KnownSignIns::ForgetForServer(const OzrUrl& server, const std::string& realm) {
    const std::lock_guard guard(lock_);
    atServers_.erase(PlaceOf(server, realm));
}

std::optional<HttpSignIn> KnownSignIns::FindForServer(const OzrUrl& server, const std::string& realm) const {
    const std::lock_guard guard(lock_);
    const auto found = atServers_.find(PlaceOf(server, realm));
    return found == atServers_.end() ? std::nullopt : std::optional(found->second);
}

void KnownSignIns::ForgetServers() {
    const std::lock_guard guard(lock_);
    atServers_.clear();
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
    const std::string realm = BasicRealm(response).value_or("");
    const std::lock_guard guard(lock_);
    AtProxy& known = atProxies_[proxy.ToString()];
    const bool wasNew = std::exchange(known.isNew, false);
    if (response.status == unknownToProxy) known.realm = realm;
    if (response.status != unauthorized) return response.status == unknownToProxy;
    const bool cameThrough = !response.GetHeader("Via").empty();
    return !cameThrough && (wasNew || (!realm.empty() && realm == known.realm));
}

std::optional<std::string> BasicRealm(const OzrHttpResponse& response) {
    constexpr std::string_view scheme = "basic", parameter = "realm=\"";
    if (response.status != unauthorized && response.status != unknownToProxy) return std::nullopt;
    for (const OzrUrlParam& header : response.headers.All()) {
        if (!DualStringEqualsIgnoreCase(header.name, "WWW-Authenticate") &&
            !DualStringEqualsIgnoreCase(header.name, "Proxy-Authenticate"))
            continue;
        const std::string text = header.value.GetMultiByte(), lower = LowerCase(text);
        const size_t place = lower.starts_with(scheme) ? 0 : lower.find(", basic");
        if (place == std::string::npos) continue;
        const size_t start = lower.find(parameter, place);
        if (start == std::string::npos) return "";
        const std::string_view rest = std::string_view(text).substr(start + parameter.size());
        return std::string(rest.substr(0, rest.find('"')));
    }
    return std::nullopt;
}
