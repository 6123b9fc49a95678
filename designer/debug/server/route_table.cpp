#include "designer/debug/server/route_table.h"

#include "designer/base/files/encodings.h"
#include "designer/project/model/project_paths.h"
#include "engine/text/ignore_case.h"
#include "platform/base/files/file_names.h"
#include "platform/base/text/codepage.h"
#include "platform/base/text/twin_characters.h"

#include <algorithm>

namespace {

// The letters of path and query, in whatever form they came.
std::u16string LettersOf(const OzrUrl& url) {
    return plat::WideFromUtf8(plat::Utf8FromName(url.GetRequestUri()));
}

// With all twins on one side, which are as long.
std::u16string PlaceOf(const OzrUrl& url) {
    return plat::WideFromUtf8(plat::WithTwins(plat::Utf8FromName(url.GetRequestUri()), plat::TwinOfFiles));
}

} // namespace

bool IsSamePlace(const OzrUrl& left, const OzrUrl& right) {
    return EqualsIgnoreCase(left.GetHostPort(), right.GetHostPort()) &&
           DualStringEqualsIgnoreCase(PlaceOf(left), PlaceOf(right));
}

bool LiesBelow(const OzrUrl& url, const OzrUrl& prefix, bool mindsCase) {
    if (!EqualsIgnoreCase(url.GetHostPort(), prefix.GetHostPort())) return false;
    const std::u16string place = PlaceOf(url), start = PlaceOf(prefix), same = place.substr(0, start.size());
    if (start.size() >= place.size()) return false;
    const bool begins = mindsCase ? same == start : DualStringEqualsIgnoreCase(same, start);
    return begins && (start.ends_with(u'/') || place[start.size()] == u'/');
}

bool HttpServerRoute::Lists(const QString& path) const {
    return !path.isEmpty() && fileKeys.contains(FileKey(path));
}

const HttpServerRoute* HttpServerRouteTable::FindExact(const OzrUrl& prefix, const CProject* asking) const {
    const HttpServerRoute* found = nullptr;
    for (const HttpServerRoute& route : routes_) {
        if (!IsSamePlace(route.prefix, prefix) || !route.Serves(asking)) continue;
        if (asking && route.project == asking) return &route;
        if (found) return nullptr;
        found = &route;
    }
    return found;
}

const HttpServerRoute* HttpServerRouteTable::FindLongestMatch(const OzrUrl& url,
                                                              const CProject* asking) const {
    const HttpServerRoute* best = nullptr;
    for (const HttpServerRoute& route : routes_)
        if (route.Serves(asking) && LiesBelow(url, route.prefix, false) &&
            (!best || PlaceOf(route.prefix).size() > PlaceOf(best->prefix).size()))
            best = &route;
    return best ? FindExact(best->prefix, asking) : nullptr;
}

ProjectUrlMapping HttpServerRouteTable::Map(const OzrUrl& url, const CProject* asking) const {
    if (EqualsIgnoreCase(url.GetExtension(), "oza")) {
        OzrUrl asFolder = url;
        asFolder.SetPath(url.GetPath() + '/');
        if (const HttpServerRoute* route = FindExact(asFolder, asking)) return {route, {}};
    }
    ProjectUrlMapping below{FindLongestMatch(url, asking), {}};
    if (below.route) {
        const std::u16string path = LettersOf(url).substr(PlaceOf(below.route->prefix).size());
        below.path = PlaceFinder().Find(below.route->folder + QString::fromStdU16String(path)).path;
        if (below.route->Lists(below.path)) return below;
        // Beside the project's file there can be one that differs in letter case only, and is not listed.
        const QString key = FileKey(below.path);
        for (const QString& listed : below.route->fileKeys)
            if (listed.compare(key, Qt::CaseInsensitive) == 0) return {below.route, listed};
    }
    const ProjectUrlMapping outside = FindOutside(url, asking);
    return outside.route ? outside : below;
}

// Two projects can have different files there, so a script gets those of its own project only.
ProjectUrlMapping HttpServerRouteTable::FindOutside(const OzrUrl& url, const CProject* asking) const {
    ProjectUrlMapping found;
    for (const HttpServerRoute& route : routes_) {
        if (asking ? route.project != asking : route.isForItself) continue;
        for (const auto& [place, path] : route.filesOutside) {
            if (!IsSamePlace(place, url)) continue;
            if (found.route && found.path != path) return {};
            found = {&route, path};
        }
    }
    return found;
}

bool HttpServerRouteTable::MayReadFile(const OzrUrl& url) const {
    const std::string name = plat::DiskName(url.GetLocalPath());
    return std::ranges::any_of(allowedUrls, [&](const OzrUrl& each) { return each.IsSame(url); }) ||
           std::ranges::any_of(routes_, [&](const HttpServerRoute& route) {
               return LiesInProject(name, route.folder.toStdString());
           });
}

std::shared_ptr<const HttpServerRouteTable> ServedWorkspace::Routes() const {
    const std::lock_guard guard(mutex_);
    return routes_;
}

void ServedWorkspace::SetRoutes(HttpServerRouteTable routes) {
    const std::lock_guard guard(mutex_);
    routes_ = std::make_shared<HttpServerRouteTable>(std::move(routes));
}

bool ServedWorkspace::HasFile(const HttpServerRoute& route, const QString& path) const {
    if (!route.Lists(path)) return false;
    if (route.reach.MayHave(path)) return true;
    const std::lock_guard guard(mutex_);
    if (reportRefused_) reportRefused_(route.project);
    return false;
}

void ServedWorkspace::ReportRefused(std::function<void(CProject*)> report) {
    const std::lock_guard guard(mutex_);
    reportRefused_ = std::move(report);
}

void ServedWorkspace::StoreResponseBody(const OzrUrl& url, std::string body) {
    const std::lock_guard guard(mutex_);
    std::erase_if(responses_, [&](const auto& each) { return each.first.IsSame(url); });
    responses_.emplace_back(url, std::move(body));
}

std::optional<std::string> ServedWorkspace::RestoreResponseBody(const OzrUrl& url) const {
    const std::lock_guard guard(mutex_);
    for (const auto& [stored, body] : responses_)
        if (stored.IsSame(url)) return body;
    return {};
}

void ServedWorkspace::ClearStoredResponses() {
    const std::lock_guard guard(mutex_);
    responses_.clear();
}
