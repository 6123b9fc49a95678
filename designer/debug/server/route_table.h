// The open projects as other threads may know them: where each is offered, and which files it has.
#pragma once

#include "designer/project/model/project_reach.h"
#include "engine/net/url/ozr_url.h"

#include <QSet>
#include <functional>
#include <memory>
#include <mutex>
#include <optional>

class CProject;

struct HttpServerRoute {
    OzrUrl prefix;
    QString folder;              // with "/" at its end
    CProject* project = nullptr; // for the window thread, and only while it is open
    QSet<QString> fileKeys;
    ProjectReach reach{};
    bool isForItself = false; // its address is another server's, and the user has not allowed that
    std::string manifest{};   // what stands for the archive when the prefix is one
    // Its files from outside the folder, by the URLs to which "../" leads its scripts.
    std::vector<std::pair<OzrUrl, QString>> filesOutside{};

    bool Lists(const QString& path) const;
    bool Serves(const CProject* asking) const { return !isForItself || asking == project; }
};

// Where a URL lies. A route without a path: the URL is the project's archive.
struct ProjectUrlMapping {
    const HttpServerRoute* route = nullptr;
    QString path;
};

class HttpServerRouteTable {
public:
    void AddRoute(HttpServerRoute route) { routes_.push_back(std::move(route)); }
    // What two projects claim is each one's own for its scripts, and nothing for all others.
    ProjectUrlMapping Map(const OzrUrl& url, const CProject* asking = nullptr) const;

    // Whether it lies in the folder of an open project, behind all links, or is one of the URLs below.
    bool MayReadFile(const OzrUrl& url) const;

    // That the user has entered or allowed: only their servers may see the default password.
    std::vector<OzrUrl> allowedUrls;

private:
    const HttpServerRoute* FindExact(const OzrUrl& prefix, const CProject* asking) const;
    const HttpServerRoute* FindLongestMatch(const OzrUrl& url, const CProject* asking) const;
    ProjectUrlMapping FindOutside(const OzrUrl& url, const CProject* asking) const;

    std::vector<HttpServerRoute> routes_;
};

// In whatever form and letter case they are written.
bool IsSamePlace(const OzrUrl& left, const OzrUrl& right);

// Whether the URL lies on the prefix's server and below its path; the prefix itself does not.
bool LiesBelow(const OzrUrl& url, const OzrUrl& prefix, bool mindsCase);

// What the test server and the resolvers share, for any thread: the latest routes, and what has been fetched.
class ServedWorkspace {
public:
    std::shared_ptr<const HttpServerRouteTable> Routes() const;
    void SetRoutes(HttpServerRouteTable routes);

    // Whether the project has it and may have it. One that only the user can allow is reported, on any
    // thread.
    bool HasFile(const HttpServerRoute& route, const QString& path) const;
    void ReportRefused(std::function<void(CProject*)> report);

    void StoreResponseBody(const OzrUrl& url, std::string body);
    std::optional<std::string> RestoreResponseBody(const OzrUrl& url) const;
    void ClearStoredResponses();

private:
    mutable std::mutex mutex_;
    std::function<void(CProject*)> reportRefused_;
    std::shared_ptr<const HttpServerRouteTable> routes_ = std::make_shared<HttpServerRouteTable>();
    std::vector<std::pair<OzrUrl, std::string>> responses_;
};
