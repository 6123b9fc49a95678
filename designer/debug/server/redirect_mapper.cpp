#include "designer/debug/server/redirect_mapper.h"

#include "designer/debug/server/route_table.h"

#include <algorithm>

namespace {

// Escapes are those of a browser, from which it may have been copied.
OzrUrl UrlOf(const std::string& entry) {
    OzrUrl url;
    url.Parse(entry, UrlUtf8Mode::On);
    return url;
}

// The path can have come in another form than the rule's, which need not be as long.
auto FoldersIn(const std::string& source) {
    const std::string path = UrlOf(source).GetPath();
    return std::ranges::count(path, '/') + !path.ends_with('/');
}

} // namespace

bool IsHttpAddress(std::string_view text) {
    const OzrUrl url(text);
    return url.GetScheme() == UrlScheme::Http && !url.GetHost().empty();
}

OzrUrl RedirectRule::Rewrite(OzrUrl url) const {
    if (destination.empty()) return url;
    const OzrUrl target = UrlOf(destination);
    url.SetHost(target.GetHost());
    url.SetPort(target.GetPortOrDefault());
    if (std::string folder = target.GetPath(); !folder.empty()) {
        std::string rest = url.GetPath();
        for (auto folders = FoldersIn(source); folders > 0; folders--) rest.erase(0, rest.find('/') + 1);
        if (!folder.ends_with('/')) folder += '/';
        url.SetPath(folder + rest);
        url.SetHasUtf8Path(url.HasUtf8Path() || target.HasUtf8Path());
    }
    return url;
}

bool redirectMapper::AddRule(RedirectRule rule) {
    const OzrUrl source = UrlOf(rule.source);
    const bool isTaken = std::ranges::any_of(
        rules_, [&](const RedirectRule& other) { return source.IsSame(UrlOf(other.source)); });
    if (isTaken || !IsHttpAddress(rule.source)) return false;
    if (!rule.destination.empty() && !IsHttpAddress(rule.destination)) return false;
    if (!rule.proxy.empty() && !IsHttpAddress("http://" + rule.proxy)) return false;
    rules_.push_back(std::move(rule));
    return true;
}

const RedirectRule* redirectMapper::Find(const OzrUrl& url) const {
    for (const RedirectRule& rule : rules_)
        if (LiesBelow(url, UrlOf(rule.source), true)) return &rule;
    return nullptr;
}
