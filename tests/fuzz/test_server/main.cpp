#include "designer/debug/link/debug_reply.h"
#include "designer/debug/server/http_proxy_server.h"
#include "designer/project/model/project_paths.h"
#include "tests/fuzz/fuzzer.h"

#include <stdexcept>

using namespace std::chrono_literals;

namespace {

const QString folder = "/shop/", onlyFile = folder + "menu.ozr";

// A server for a project of one file. Whatever it forwards goes to a proxy that is not there.
class Site final : public ITestServerHost {
public:
    Site() {
        HttpServerRouteTable routes;
        for (const char* prefix : {"http://yoxdesigner.invalid/Shop_0/", "http://shop.example/app/shop.oza/"})
            routes.AddRoute({.prefix = OzrUrl(prefix), .folder = folder, .fileKeys = {FileKey(onlyFile)}});
        const auto workspace = std::make_shared<ServedWorkspace>();
        workspace->SetRoutes(std::move(routes));
        HttpProxyServer::Options options{.errorPage = "%1 %2"};
        options.http.proxy = {.isUsed = true, .bypassesLocal = false};
        options.http.proxy.address = {OzrSocket::loopback, 1};
        options.http.lineTime = options.http.bodyTime = 5ms; // for requests that are cut
        options.redirects.AddRule({{}, "http://old.example/a/", "http://new.example/b", ""});
        server_ = std::make_unique<HttpProxyServer>(std::move(options), workspace, *this);
        if (!server_->Start()) throw std::runtime_error("no port on this machine");
    }

    // Only the project's file is given out, and the export of any exchange can be read.
    bool Survives(std::string_view request) {
        OzrSocket client;
        if (!client.Connect(OzrSocket::loopback, server_->Port(), 60s)) return false;
        client.SendAll(request);
        for (std::string line; client.ReadLine(line, 60s);) continue;
        const std::lock_guard guard(mutex_);
        return !hasLeaked_ && ReadDebugReply(HttpLogText(std::exchange(logs_, {})));
    }

private:
    void OnTestServerRequest(std::shared_ptr<CAccessLog> log) override {
        const std::lock_guard guard(mutex_);
        logs_.push_back(std::move(log));
    }
    void OnTestServerResponse(const std::string&, LoggedAnswer answer) override {
        const std::lock_guard guard(mutex_);
        if (!logs_.empty()) logs_.back()->answer = std::move(answer);
    }
    std::optional<ServedFile> GetContentForServing(const QString& path, const std::string&,
                                                   const plat::StopSignal&) override {
        const std::lock_guard guard(mutex_);
        hasLeaked_ |= FileKey(path) != FileKey(onlyFile);
        return ServedFile{"print(1);", "0,9"};
    }
    bool MayReachOthers(const QString&, const plat::StopSignal&) override { return true; }

    std::mutex mutex_;
    AccessLogs logs_;
    bool hasLeaked_ = false;
    std::unique_ptr<HttpProxyServer> server_;
};

const FuzzCase::Texts requests = {
    "GET http://yoxdesigner.invalid/Shop_0/menu.ozr HTTP/1.1\r\nUser-Agent: Marrowick\r\n\r\n",
    "GET http://shop.example/app/shop.oza HTTP/1.1\r\nCookie: a=\"<b>\"\r\n\r\n",
    "POST http://old.example/a/c?q=%82%A0 HTTP/1.0\r\nContent-Length: 3\r\n\r\n\xE3\x81\x82"};
const FuzzCase::Texts pieces = {"../",   "%2e%2e%2f", "%00",  "\\", "//",  "?",
                                ".oza/", "\x81",      "\x01", ":8", "\r\n"};

} // namespace

std::vector<FuzzCase> FuzzCases() {
    static Site site;
    return {
        {"request", requests, pieces, [](const std::string& bytes) { return site.Survives(bytes); }, 1'000}};
}
