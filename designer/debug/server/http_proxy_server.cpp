#include "designer/debug/server/http_proxy_server.h"

#include "designer/base/files/encodings.h"
#include "designer/base/texts/texts.h"
#include "designer/project/model/project_paths.h"
#include "engine/net/http/known_sign_ins.h"
#include "engine/text/ignore_case.h"

#include <QNetworkInterface>
#include <algorithm>

using namespace std::chrono;

namespace {

// A runtime that outlives its run never mistakes a new script for an old one.
std::atomic<uint64_t> lastId = 0;

int MillisecondsSince(steady_clock::time_point start) {
    return static_cast<int>(duration_cast<milliseconds>(steady_clock::now() - start).count());
}

// Those that speak of one connection only are not handed on.
HttpHeaders HeadersWithout(HttpHeaders headers, std::initializer_list<const char*> names) {
    for (const char* name : names) headers.Remove(name);
    headers.Add("Connection", "close");
    return headers;
}

// Of a 407. Without a proxy it is the server's own, and no business of whoever knows a proxy's password.
void NameAsker(HttpHeaders& headers, const std::optional<HttpProxy>& proxy) {
    if (proxy) return headers.Set(farProxyHeader, proxy->address.ToString());
    for (const char* name : {"Proxy-Authenticate", "WWW-Authenticate"}) headers.Remove(name);
    headers.Add("Proxy-Authenticate", "None");
}

int StatusOfFailure(int error) {
    constexpr int firstOfSystem = 1000;
    return error == http_error::noAnswer ? 408 : error >= firstOfSystem ? 500 : 502;
}

} // namespace

std::variant<LoggedAnswer, int> SendOn(OzrHttpSession& session, const OzrHttpRequest& request,
                                       const OzrUrl& url, const plat::StopSignal& stop) {
    const auto start = steady_clock::now();
    const std::unique_ptr<OzrHttpRequest> sent = session.CreateRequest();
    sent->url = url;
    sent->SetRawQuery(request.receivedQuery);
    sent->SetRawTarget(sent->TargetText(false)); // as it came; its client asks again in another form
    sent->body = request.body;
    sent->headers = HeadersWithout(request.headers, {"Connection", "Keep-Alive", "Proxy-Authenticate", "TE",
                                                     "Trailers", "Transfer-Encoding", "Upgrade"});
    for (const char* name : {proxySignInHeader, farProxyHeader}) sent->headers.Remove(name);
    const HttpAnswer answer = session.Send(request.method, *sent, &stop);
    if (!answer) return answer.error;
    LoggedAnswer given{
        .status = answer->status,
        .headers = HeadersWithout(answer->headers, {"Connection", "Transfer-Encoding", "Keep-Alive", "TE"}),
        .body = std::move(answer->body),
        .origin = ContentOrigin::Forwarded,
        .elapsedMs = MillisecondsSince(start)};
    if (given.status == http_status::unknownToProxy) NameAsker(given.headers, session.ProxyFor(url));
    return given;
}

HttpProxyServer::HttpProxyServer(Options options, std::shared_ptr<const ServedWorkspace> workspace,
                                 ITestServerHost& host)
    : options_(std::move(options)), workspace_(std::move(workspace)), host_(host) {}

HttpProxyServer::~HttpProxyServer() {
    stop_.Set();
    if (thread_.joinable()) thread_.join();
}

// The port is open to the network only while a device is connected, and then serves no other machine.
bool HttpProxyServer::Start() {
    const bool servesDevice = !options_.device.address.empty();
    listener_.StopOn(&stop_);
    if (!listener_.Listen(options_.port, servesDevice ? OzrSocket::everyAddress : OzrSocket::loopback))
        return false;
    thread_ = std::thread([this] { Run(); });
    return true;
}

void HttpProxyServer::Run() {
    while (!stop_.IsSet()) {
        const std::unique_ptr<OzrSocket> connection = listener_.Accept();
        if (!connection) {
            stop_.WaitFor(10ms);
        } else if (IsServed(*connection)) {
            Serve(*connection);
            if (const int delay = responseDelay; delay > 0) stop_.WaitFor(milliseconds(delay));
        }
    }
}

// Other users of this machine may neither read the projects nor speak in this one's name, also while a device
// comes through a tunnel, and so from this machine.
bool HttpProxyServer::IsServed(const OzrSocket& connection) const {
    const NetworkPeer& device = options_.device;
    if (!device.user && device.address == connection.GetPeer()) return true; // on another machine
    const NetworkPeer peer =
        NetworkPeer::Find({connection.GetPeer(), connection.GetPort()}, {connection.GetOwnAddress(), Port()});
    return peer.IsThisUser() || peer == device;
}

void HttpProxyServer::Serve(OzrSocket& connection) {
    HttpChannel channel{connection, options_.http};
    OzrHttpRequest request;
    if (!request.Read(channel)) return;
    const auto start = steady_clock::now();
    const RedirectRule* rule =
        request.url.GetPort() == Port() ? nullptr : options_.redirects.Find(request.url);
    if (replacesHost && EqualsIgnoreCase(request.url.GetHost(), options_.computerName))
        request.url.SetHost("localhost");

    const std::string id = std::to_string(++lastId);
    auto log = std::make_shared<CAccessLog>();
    log->id = id;
    log->request = request;
    log->intervalMs = lastRequest_ ? MillisecondsSince(*lastRequest_) : 0;
    lastRequest_ = start;
    host_.OnTestServerRequest(std::move(log));

    LoggedAnswer answer = HandleRequest(request, id, rule);
    answer.elapsedMs = MillisecondsSince(start);
    SetErrorPage(answer);
    WriteResponse(connection, id, answer);
    if (!stop_.IsSet()) host_.OnTestServerResponse(id, std::move(answer));
}

// What names its server only in a header comes from a script that has found this port, not from the run.
LoggedAnswer HttpProxyServer::HandleRequest(const OzrHttpRequest& request, const std::string& id,
                                            const RedirectRule* rule) {
    if (!request.receivedWholeUrl) return {.status = 404};
    if (std::optional<LoggedAnswer> answer = ServeProjectRequest(request.url, id)) return std::move(*answer);
    const OzrUrl target = rule ? rule->Rewrite(request.url) : request.url;
    if (target.GetHost() == virtualHost || IsItself(target)) return {.status = 404};
    const std::shared_ptr<OzrHttpSession> session = SessionFor(target, rule);
    TakeProxySignIn(request);
    auto sent = SendOn(*session, request, target, stop_);
    if (auto* answer = std::get_if<LoggedAnswer>(&sent)) return std::move(*answer);
    return {.status = StatusOfFailure(std::get<int>(sent)), .origin = ContentOrigin::Forwarded};
}

// What the runtime's user has typed goes before the designer's own sign-in, and to the proxy that has asked
// only. Whoever names none means the one that all share.
void HttpProxyServer::TakeProxySignIn(const OzrHttpRequest& request) const {
    HttpSignIn typed = SignInOf(request.GetHeader(proxySignInHeader));
    const std::string name = request.GetHeader(farProxyHeader);
    if (typed.userName.empty() && name.empty()) return;
    options_.http.SignIns().SetForProxy(name.empty() ? options_.http.proxy.address.ToString() : name,
                                        {std::move(typed)});
}

bool HttpProxyServer::MayReachOthers() {
    if (!mayReachOthers_) mayReachOthers_ = host_.MayReachOthers(options_.folder, stop_);
    return *mayReachOthers_;
}

std::optional<LoggedAnswer> HttpProxyServer::ServeProjectRequest(const OzrUrl& url, const std::string& id) {
    const auto routes = workspace_->Routes();
    const auto [route, path] = routes->Map(url, options_.project);
    if (!route) return {};
    if (route->folder != options_.folder && !MayReachOthers()) return LoggedAnswer{.status = 404};
    if (path.isEmpty())
        return LoggedAnswer{.status = 200, .body = route->manifest, .origin = ContentOrigin::Manifest};
    const bool isFile = workspace_->HasFile(*route, path);
    std::optional<ServedFile> file =
        isFile ? host_.GetContentForServing(path, id, stop_) : std::optional<ServedFile>();
    if (std::optional<std::string> stored = file ? std::nullopt : workspace_->RestoreResponseBody(url))
        return LoggedAnswer{.status = 200, .body = std::move(*stored), .origin = ContentOrigin::Cache};
    if (!isFile && url.GetHostPort() == virtualHost) return LoggedAnswer{.status = 400};
    if (!file) return {};
    LoggedAnswer answer{.status = 200,
                        .body = std::move(file->body),
                        .origin = file->isFromEditor ? ContentOrigin::Editor : ContentOrigin::Disk,
                        .servedPath = path};
    if (!file->breakpoints.empty()) answer.headers.Set("yox_break_point", file->breakpoints);
    return answer;
}

// Its one thread could never answer its own request.
bool HttpProxyServer::IsItself(const OzrUrl& url) const {
    const std::string& host = url.GetHost();
    if (host.empty()) return true;
    const QHostAddress address(QString::fromStdString(host));
    return url.GetPortOrDefault() == Port() &&
           (EqualsIgnoreCase(host, "localhost") || EqualsIgnoreCase(host, options_.computerName) ||
            address.isLoopback() || QNetworkInterface::allAddresses().contains(address));
}

std::shared_ptr<OzrHttpSession> HttpProxyServer::FindSession(const OzrUrl& url) const {
    const std::lock_guard guard(mutex_);
    for (const auto& session : sessions_)
        if (EqualsIgnoreCase(session->GetBaseUrl().GetHostPort(), url.GetHostPort()))
            return options_.http.CloneSession(*session);
    return nullptr;
}

// A server keeps the proxy and the sign-in with which it was first reached.
std::shared_ptr<OzrHttpSession> HttpProxyServer::SessionFor(const OzrUrl& url, const RedirectRule* rule) {
    if (auto known = FindSession(url)) return known;
    const std::shared_ptr<OzrHttpSession> session = options_.http.CreateSession(url);
    if (rule && !rule->proxy.empty()) {
        HttpProxy proxy = session->GetProxy();
        const HostAndPort ofSystem = proxy.address;
        proxy.isUsed = true;
        proxy.address.Parse(rule->proxy);
        if (proxy.address.port == 0) proxy.address.port = ofSystem.port;
        if (proxy.address.ToString() != ofSystem.ToString()) proxy.signIn = {};
        session->SetProxy(std::move(proxy));
    }
    if (rule && !rule->signIn.userName.empty() && MayReachOthers())
        session->SetCredentials(rule->signIn.userName, rule->signIn.password);
    const std::lock_guard guard(mutex_);
    return options_.http.CloneSession(*sessions_.emplace_back(session));
}

void HttpProxyServer::SetErrorPage(LoggedAnswer& answer) const {
    if (answer.status == 200 || answer.status == 201 || answer.status == 204 || !answer.body.empty()) return;
    const QString error = FromNarrow(GetHttpErrorMessage(answer.status, options_.language));
    answer.body = ToNarrow(FillInserts(options_.errorPage, {error, FromNarrow(options_.http.userAgent)}));
    answer.headers.Set("Content-Type", "text/html");
}

void HttpProxyServer::WriteResponse(OzrSocket& connection, const std::string& id, LoggedAnswer& answer) {
    HttpHeaders& headers = answer.headers;
    if (answer.origin != ContentOrigin::Forwarded) {
        headers.Set("Server", options_.http.userAgent);
        headers.Set("Allow", "GET,POST");
        headers.Set("Date", FormatHttpDate(std::time(nullptr)));
        headers.Set("Pragma", "no-cache");
        headers.Set("Connection", "Closed");
    }
    if (headers.Get("Content-Type").empty()) headers.Set("Content-Type", "text/plain");
    headers.Set("YoxResourceId", id);
    if (!answer.body.empty()) headers.Set("Content-Length", std::to_string(answer.body.size()));

    std::string head = options_.http.httpVersion + ' ' + std::to_string(answer.status) + ' ' +
                       GetHttpReasonPhrase(answer.status) + "\r\n";
    for (const OzrUrlParam& header : headers.All())
        head += header.name.GetMultiByte() + ": " + header.value.GetMultiByte() + "\r\n";
    if (connection.SendAll(head + "\r\n")) SendBody(connection, answer.body);
}

// Under a band limit in four parts, each when its time has come.
void HttpProxyServer::SendBody(OzrSocket& connection, std::string_view body) {
    constexpr int parts = 4, bitsPerByte = 8;
    if (options_.bandLimit <= 0) return void(connection.SendAll(body));
    const int bytesPerSecond =
        options_.bandLimit < bitsPerByte ? bitsPerByte : options_.bandLimit / bitsPerByte;
    const milliseconds pause(body.size() * 1000 / bytesPerSecond / parts);
    const size_t length = body.size() / parts;
    for (int part = 0; part < parts; part++)
        if (stop_.WaitFor(pause) ||
            !connection.SendAll(body.substr(part * length, part + 1 < parts ? length : body.npos)))
            return;
}
