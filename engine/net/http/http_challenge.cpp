#include "engine/net/http/http_challenge.h"

#include "engine/net/http/ozr_http_response.h"
#include "engine/text/ignore_case.h"

using namespace http_status;

namespace {

bool IsChallenge(const OzrUrlParam& header) {
    return DualStringEqualsIgnoreCase(header.name, "WWW-Authenticate") ||
           DualStringEqualsIgnoreCase(header.name, "Proxy-Authenticate");
}

// One header can hold several schemes.
std::optional<std::string> BasicRealm(const std::string& text) {
    constexpr std::string_view scheme = "basic", parameter = "realm=\"";
    const std::string lower = LowerCase(text);
    const size_t place = lower.starts_with(scheme) ? 0 : lower.find(", basic");
    if (place == std::string::npos) return std::nullopt;
    const size_t start = lower.find(parameter, place);
    if (start == std::string::npos) return "";
    const std::string_view rest = std::string_view(text).substr(start + parameter.size());
    return std::string(rest.substr(0, rest.find('"')));
}

} // namespace

std::optional<HttpChallenge> ChallengeIn(const OzrHttpResponse& response) {
    if (response.status != unauthorized && response.status != unknownToProxy) return std::nullopt;
    HttpChallenge challenge{.server = response.url, .isAtProxy = response.status == unknownToProxy};
    for (const OzrUrlParam& header : response.headers.All()) {
        if (!IsChallenge(header)) continue;
        challenge.scheme = HttpChallenge::Scheme::Other;
        const std::optional<std::string> realm = BasicRealm(header.value.GetMultiByte());
        if (!realm) continue;
        challenge.scheme = HttpChallenge::Scheme::Basic;
        challenge.realm = *realm;
        break;
    }
    return challenge;
}
