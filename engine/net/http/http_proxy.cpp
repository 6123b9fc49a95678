#include "engine/net/http/http_proxy.h"

#include "engine/net/sockets/local_address.h"
#include "engine/net/sockets/name_lookup.h"
#include "engine/text/ignore_case.h"
#include "platform/base/text/ascii.h"

#include <algorithm>

namespace {

constexpr std::string_view local = "<local>";

using plat::IsDigit;

bool Take(std::string_view& text, std::string_view start) {
    if (!EqualsIgnoreCase(text.substr(0, start.size()), start)) return false;
    text.remove_prefix(start.size());
    return true;
}

struct BypassPattern {
    bool isOpenAtStart = false, isOpenAtEnd = false;
    std::string_view host;
    int port = 0; // 0: every port
};

BypassPattern ParsePattern(std::string_view entry) {
    BypassPattern pattern;
    pattern.isOpenAtStart = Take(entry, "*");
    pattern.host = entry.substr(0, entry.find_first_of("*/:"));
    entry.remove_prefix(pattern.host.size());
    pattern.isOpenAtEnd = Take(entry, "*");
    if (entry.size() > 1 && entry[0] == ':' && IsDigit(entry[1])) {
        entry.remove_prefix(1);
        for (; !entry.empty() && IsDigit(entry[0]); entry.remove_prefix(1))
            pattern.port = std::min(pattern.port * 10 + (entry[0] - '0'), 65536);
        if (Take(entry, "*")) pattern.isOpenAtEnd = true;
    }
    return pattern;
}

bool IsDottedNumber(std::string_view host) {
    return !host.empty() && host.find_first_not_of("0123456789.") == std::string_view::npos &&
           IsDigit(host.front()) && IsDigit(host.back()) && host.find("..") == std::string_view::npos;
}

// Plain machine names, and names of this machine's domain.
bool IsLocalName(std::string_view host, std::string_view machineName) {
    const size_t domain = host.find('.'), ownDomain = machineName.find('.');
    if (domain == std::string_view::npos) return true;
    return !IsDottedNumber(host) && ownDomain != std::string_view::npos &&
           EqualsIgnoreCase(host.substr(domain), machineName.substr(ownDomain));
}

bool MatchHost(const BypassPattern& pattern, std::string_view host) {
    if (pattern.isOpenAtStart && !pattern.isOpenAtEnd && host.size() > pattern.host.size())
        host.remove_prefix(host.size() - pattern.host.size()); // "www.corporate.corp" holds ".corp" twice
    const auto isSame = [](char a, char b) { return EqualsIgnoreCase({&a, 1}, {&b, 1}); };
    const auto found =
        std::search(host.begin(), host.end(), pattern.host.begin(), pattern.host.end(), isSame);
    if (found == host.end()) return false;
    const bool endsThere = static_cast<size_t>(host.end() - found) == pattern.host.size();
    return (pattern.isOpenAtStart || found == host.begin()) && (pattern.isOpenAtEnd || endsThere);
}

} // namespace

std::vector<std::string> BypassListOf(std::string_view noProxy) {
    std::vector<std::string> list;
    while (!noProxy.empty()) {
        std::string_view entry = noProxy.substr(0, noProxy.find_first_of(", \t\r\n"));
        noProxy.remove_prefix(std::min(entry.size() + 1, noProxy.size()));
        if (entry.starts_with("*.")) entry.remove_prefix(1);
        if (entry.starts_with('.')) entry.remove_prefix(1);
        // "::1" names no server of a URL here. As a pattern it would mean all.
        if (!entry.empty() && entry[0] != ':')
            list.insert(list.end(), {std::string(entry), "*." + std::string(entry)});
    }
    return list;
}

bool MatchBypass(std::string_view entry, const OzrUrl& url, const std::string& machineName) {
    if (IsInNetwork(url.GetHost(), entry)) return true;
    if (Take(entry, "http://")) {
        if (url.GetScheme() != UrlScheme::Http) return false;
    } else if (Take(entry, "https://") && url.GetScheme() != UrlScheme::Https) {
        return false;
    }
    const BypassPattern pattern = ParsePattern(entry);
    const bool isLocal = EqualsIgnoreCase(pattern.host, local.substr(0, pattern.host.size()));
    const std::string& host = url.GetHost();
    if (!pattern.host.empty() && !(isLocal ? IsLocalName(host, machineName) : MatchHost(pattern, host)))
        return false;
    return pattern.port == 0 || pattern.port == url.GetPortOrDefault();
}

bool HttpProxy::Serves(const OzrUrl& url) const {
    if (!isUsed || address.host.empty()) return false;
    const std::string& host = url.GetHost();
    if (bypassesLocal) {
        const bool isNumber = !host.empty() && IsDigit(host[0]);
        if (isNumber ? IsLocalAddress(host) : host.find('.') == std::string::npos) return false;
    }
    return std::none_of(bypassList.begin(), bypassList.end(), [&](const std::string& entry) {
        const bool needsName = entry.find('<') != std::string::npos && host.find('.') != std::string::npos;
        return MatchBypass(entry, url, needsName ? MachineName() : std::string());
    });
}
