// The proxy of a test run. It answers for the open projects and forwards all else: one request after the
// other, each on a connection of its own, on one thread that lives as long as the object.
#pragma once

#include "designer/base/programs/network_peer.h"
#include "designer/debug/server/access_log.h"
#include "designer/debug/server/redirect_mapper.h"
#include "designer/debug/server/route_table.h"
#include "engine/net/http/ozr_http_session.h"

#include <thread>
#include <variant>

struct ServedFile {
    std::string body, breakpoints;
    bool isFromEditor = false;
};

// All of it is called on the server's thread.
class ITestServerHost {
public:
    virtual void OnTestServerRequest(std::shared_ptr<CAccessLog> log) = 0;
    virtual void OnTestServerResponse(const std::string& id, LoggedAnswer answer) = 0;
    virtual std::optional<ServedFile> GetContentForServing(const QString& path, const std::string& id,
                                                           const plat::StopSignal& stop) = 0;
    // Whether a run of the project in that folder may have what is the user's own. Waits for his answer.
    virtual bool MayReachOthers(const QString& folder, const plat::StopSignal& stop) = 0;

protected:
    ~ITestServerHost() = default;
};

class HttpProxyServer {
public:
    struct Options {
        int port = 0;      // 0: a free one
        int bandLimit = 0; // bits a second; 0: none
        OzrHttpSettings http{"Yox/ProxyServer"};
        redirectMapper redirects;
        QString folder;                    // of the project whose run it serves
        const CProject* project = nullptr; // the same one, only to be compared
        NetworkPeer device;                // it is served too, beside this user
        std::string computerName;
        QString errorPage; // %1: the error, %2: the server's name
        MessageLanguage language = MessageLanguage::English;
    };

    HttpProxyServer(Options options, std::shared_ptr<const ServedWorkspace> workspace, ITestServerHost& host);
    ~HttpProxyServer(); // ends whatever it waits for

    bool Start();
    int Port() const { return listener_.GetPort(); }

    // A new session like those by which it has forwarded to this server; null when it has not.
    std::shared_ptr<OzrHttpSession> FindSession(const OzrUrl& url) const;

    // These may change while it runs.
    std::atomic<int> responseDelay = 0; // milliseconds
    std::atomic<bool> replacesHost = false;

private:
    void Run();
    bool IsServed(const OzrSocket& connection) const;
    void Serve(OzrSocket& connection);
    LoggedAnswer HandleRequest(const OzrHttpRequest& request, const std::string& id,
                               const RedirectRule* rule);
    void TakeProxySignIn(const OzrHttpRequest& request) const;
    bool MayReachOthers();
    std::optional<LoggedAnswer> ServeProjectRequest(const OzrUrl& url, const std::string& id);
    bool IsItself(const OzrUrl& url) const;
    std::shared_ptr<OzrHttpSession> SessionFor(const OzrUrl& url, const RedirectRule* rule);
    void SetErrorPage(LoggedAnswer& answer) const;
    void WriteResponse(OzrSocket& connection, const std::string& id, LoggedAnswer& answer);
    void SendBody(OzrSocket& connection, std::string_view body);

    const Options options_;
    const std::shared_ptr<const ServedWorkspace> workspace_;
    ITestServerHost& host_;
    std::optional<std::chrono::steady_clock::time_point> lastRequest_;
    std::optional<bool> mayReachOthers_; // once it has been asked

    mutable std::mutex mutex_;
    std::vector<std::shared_ptr<OzrHttpSession>> sessions_; // never sent on: each request gets a copy

    plat::StopSignal stop_;
    OzrSocket listener_;
    std::thread thread_;
};

// The request as it goes on to another server, or again to the same; an error when no answer came.
std::variant<LoggedAnswer, int> SendOn(OzrHttpSession& session, const OzrHttpRequest& request,
                                       const OzrUrl& url, const plat::StopSignal& stop);
