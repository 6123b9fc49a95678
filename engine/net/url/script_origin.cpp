#include "engine/net/url/script_origin.h"

#include "engine/text/ignore_case.h"
#include "platform/base/text/codepage.h"

#include <algorithm>

namespace {

constexpr std::string_view thisMachine = "localfile", withoutUrl = "..localhost";

bool IsSafeInNames(char c) {
    return (c >= 'a' && c <= 'z') || (c >= '0' && c <= '9') || c == '-' || c == '_' || c == '.';
}

// Escaped whole when the plain name leads elsewhere, or is not for servers.
std::string NameOfServer(const std::string& hostPort) {
    constexpr char digits[] = "0123456789abcdef";
    constexpr std::string_view taken[] = {".", "..", thisMachine, withoutUrl};
    const std::string host = LowerCase(hostPort);
    const bool isTaken = std::ranges::find(taken, host) != std::end(taken);
    std::string name;
    for (size_t at = 0; at < host.size();) {
        const size_t length = plat::CharLength(host, at);
        for (const size_t end = at + length; at < end; at++) {
            const char c = host[at] == ':' ? '_' : host[at];
            const auto byte = static_cast<unsigned char>(c);
            if (length == 1 && IsSafeInNames(c) && !isTaken)
                name += c;
            else
                name += {'%', digits[byte >> 4], digits[byte & 15]};
        }
    }
    return name;
}

} // namespace

ScriptOrigin::ScriptOrigin(const OzrUrl& url) {
    server_.SetScheme(url.GetScheme());
    server_.SetHost(url.GetHost());
    server_.SetPort(url.GetPort());
}

std::string ScriptOrigin::ToString() const {
    return IsServer() ? server_.GetOrigin() : "";
}

// A "+" stands in no name of an http server.
std::string ScriptOrigin::StoreName() const {
    if (server_.GetScheme() == UrlScheme::File) return std::string(thisMachine);
    const std::string host = server_.GetHostPort();
    if (host.empty()) return std::string(withoutUrl);
    return (IsSecure() ? "https+" : "") + NameOfServer(host);
}

std::string ScriptOrigin::FormerStoreName() const {
    return IsSecure() ? NameOfServer(server_.GetHostPort()) : "";
}

std::string NamesOf(const std::vector<ScriptOrigin>& servers) {
    std::string names;
    for (const ScriptOrigin& each : servers) names += (names.empty() ? "" : ", ") + each.ToString();
    return names;
}

std::vector<ScriptOrigin> ScriptAsker::Servers() const {
    std::vector<ScriptOrigin> servers;
    if (application.IsServer()) servers.push_back(application);
    if (script.IsServer() && !script.IsSame(application)) servers.push_back(script);
    return servers;
}

std::vector<ScriptOrigin> ScriptAsker::StrangersAt(const OzrUrl& server) const {
    std::vector<ScriptOrigin> strangers = Servers();
    std::erase_if(strangers, [&](const ScriptOrigin& each) { return each.Server().IsSameServer(server); });
    return strangers;
}
