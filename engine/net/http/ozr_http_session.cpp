#include "engine/net/http/ozr_http_session.h"

#include "engine/net/loader/file_answer.h"
#include "engine/net/sockets/tls.h"
#include "engine/text/ignore_case.h"
#include "platform/base/clock.h"

#include <new>
#include <system_error>

namespace {

uint64_t NextNumber() {
    static std::atomic<uint64_t> last = 0;
    return ++last;
}

std::string HostWithPort(const OzrUrl& url) {
    return url.GetHost() + ':' + std::to_string(url.GetPortOrDefault());
}

} // namespace

OzrHttpSession::OzrHttpSession(const OzrHttpSettings& settings, const OzrUrl& url)
    : settings_(settings), number_(NextNumber()), baseUrl_(url) {}

std::unique_ptr<OzrHttpRequest> OzrHttpSession::CreateRequest() const {
    auto request = std::make_unique<OzrHttpRequest>();
    request->sessionNumber = number_;
    if (!isViaProxy_ && settings_.httpVersion == "HTTP/1.1") request->SetHeader("Connection", "Keep-Alive");
    request->cookiePlace = request->headers.All().size();
    return request;
}

void OzrHttpSession::SetCredentials(std::string userName, std::string password) {
    userName_ = std::move(userName);
    password_ = std::move(password);
}

void OzrHttpSession::CopyFrom(const OzrHttpSession& other) {
    cookies_ = other.cookies_;
    lastUrl_ = other.lastUrl_;
    settings_.proxy = other.settings_.proxy;
    SetCredentials(other.userName_, other.password_);
}

bool OzrHttpSession::Fail(int code) {
    lastError_ = code;
    return false;
}

bool OzrHttpSession::Begin() {
    const std::lock_guard guard(lock_);
    if (isCancelled_) return Fail(socket_error::kInterrupted);
    if (startsAnew_) {
        startsAnew_ = false;
        ClearCookies();
        SetCredentials({}, {});
    }
    abort_.Reset();
    isBusy_ = true;
    return true;
}

void OzrHttpSession::End() {
    const std::lock_guard guard(lock_);
    isBusy_ = false;
    isConnected_ = false;
}

void OzrHttpSession::Disconnect() {
    const std::lock_guard guard(lock_);
    if (isBusy_) abort_.Set();
}

void OzrHttpSession::Cancel() {
    const std::lock_guard guard(lock_);
    isCancelled_ = true;
    abort_.Set();
}

void OzrHttpSession::StartAnew() {
    const std::lock_guard guard(lock_);
    startsAnew_ = true;
    if (isBusy_) abort_.Set();
}

bool OzrHttpSession::IsConnected() const {
    return isConnected_;
}

void OzrHttpSession::Reset() {
    Disconnect();
    ClearCookies();
}

std::unique_ptr<OzrHttpResponse> OzrHttpSession::Send(const std::string& method, OzrHttpRequest& request,
                                                      const plat::StopSignal* stop) {
    request.method = method;
    lastUrl_ = request.url;
    if (lastUrl_.GetScheme() == UrlScheme::File)
        return AnswerFileUrl(method, lastUrl_, settings_.limits.longestBody, lastError_);
    if (!lastUrl_.IsHttp() || !Begin()) return nullptr;
    std::unique_ptr<OzrHttpResponse> response;
    try {
        response = Exchange(request, stop);
    } catch (const std::system_error& error) { // no thread, no descriptor
        Fail(socket_error::FromErrno(error.code().value()));
    } catch (const std::bad_alloc&) {
        Fail(http_error::kTooLarge);
    }
    End();
    return response;
}

std::unique_ptr<OzrHttpResponse> OzrHttpSession::Exchange(OzrHttpRequest& request,
                                                          const plat::StopSignal* stop) {
    OzrHttpSettings settings = settings_;
    if (request.patience.count() > 0)
        settings.connectTime = settings.lineTime = settings.bodyTime = request.patience;
    OzrSocket socket;
    socket.StopOn(&abort_, stop);
    if (!Connect(socket, request.url, settings)) return nullptr;
    isConnected_ = true;
    HttpChannel channel{socket, settings};
    HttpSendOptions options;
    options.cookies = cookies_.HeaderFor(request.url);
    options.isForProxy = isViaProxy_ && request.url.GetScheme() == UrlScheme::Http;
    if (request.url.IsSameServer(baseUrl_)) {
        options.userName = userName_;
        options.password = password_;
    }
    if (!request.Write(channel, options)) return Fail(request.error), nullptr;
    auto response = std::make_unique<OzrHttpResponse>();
    response->url = request.url;
    if (!response->Read(channel)) return Fail(response->error), nullptr;
    TakeCookies(*response);
    return response;
}

bool OzrHttpSession::Connect(OzrSocket& socket, const OzrUrl& url, const OzrHttpSettings& settings) {
    if (!url.HasCleanHost()) return Fail(socket_error::kHostNotFound);
    isViaProxy_ = settings.proxy.Serves(url);
    const HostAndPort& proxy = settings.proxy.address;
    const bool isConnected =
        isViaProxy_ ? socket.Connect(proxy.host, proxy.port, settings.connectTime)
                    : socket.Connect(url.GetHost(), url.GetPortOrDefault(), settings.connectTime);
    if (!isConnected) {
        isViaProxy_ = false;
        return Fail(socket.GetError());
    }
    if (url.GetScheme() != UrlScheme::Https) return true;
    if (isViaProxy_ && !OpenTunnel(socket, url, settings)) return false;
    return socket.StartTls(url.GetHost(), settings.GetTrust(), settings.connectTime) ||
           Fail(socket.GetError());
}

// What the proxy answers instead of a tunnel is not from the server, so only its status counts.
bool OzrHttpSession::OpenTunnel(OzrSocket& socket, const OzrUrl& url, const OzrHttpSettings& settings) {
    const std::string server = HostWithPort(url);
    socket.SendAll("CONNECT " + server + ' ' + settings.httpVersion + "\r\nHost: " + server +
                       "\r\nUser-Agent: " + settings.userAgent + "\r\n\r\n",
                   settings.lineTime);
    HttpChannel channel{socket, settings};
    OzrHttpResponse answer;
    if (!answer.ReadHead(channel)) return Fail(answer.error);
    return answer.status / 100 == 2 || Fail(answer.status);
}

void OzrHttpSession::TakeCookies(const OzrHttpResponse& response) {
    for (const OzrUrlParam& header : response.headers.All())
        if (DualStringEqualsIgnoreCase(header.name, "Set-Cookie"))
            cookies_.Take(header.value.GetMultiByte(), response.url, plat::UnixTime());
}
