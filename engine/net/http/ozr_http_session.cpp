#include "engine/net/http/ozr_http_session.h"

#include "engine/net/http/http_redirect.h"
#include "engine/net/http/known_sign_ins.h"
#include "engine/net/http/path_forms.h"
#include "engine/net/loader/file_answer.h"
#include "engine/net/sockets/tls.h"
#include "engine/text/ignore_case.h"
#include "platform/base/system/clock.h"

#include <algorithm>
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
    signIn_ = {std::move(userName), std::move(password)};
    isSignInOfUser_ = false;
}

void OzrHttpSession::SignIn(const HttpSignIn& typed) {
    signIn_ = typed;
    isSignInOfUser_ = true;
    if (!typed.userName.empty()) settings_.SignIns().SetForServer(baseUrl_, realm_, typed);
}

void OzrHttpSession::CopyFrom(const OzrHttpSession& other) {
    cookies_ = other.cookies_;
    lastUrl_ = other.lastUrl_;
    settings_.proxy = other.settings_.proxy;
    TakeSignIn(other);
    if (!other.findNeighbour) return;
    for (const OzrUrl& server : other.redirectedTo_) {
        const std::shared_ptr<OzrHttpSession> original = other.findNeighbour(server),
                                              copy = Neighbour(server);
        copy->cookies_ = original->cookies_;
        copy->TakeSignIn(*original);
    }
}

void OzrHttpSession::TakeSignIn(const OzrHttpSession& other) {
    signIn_ = other.signIn_;
    realm_ = other.realm_;
    isSignInOfUser_ = other.isSignInOfUser_;
}

std::optional<HttpProxy> OzrHttpSession::ProxyFor(const OzrUrl& url) const {
    const HttpProxy proxy = settings_.chooseProxy ? settings_.chooseProxy(url) : settings_.proxy;
    return url.IsHttp() && proxy.Serves(url) ? std::optional(proxy) : std::nullopt;
}

bool OzrHttpSession::Fail(int code) {
    lastError_ = code;
    return false;
}

bool OzrHttpSession::Begin() {
    const std::lock_guard guard(lock_);
    if (isCancelled_) return Fail(socket_error::interrupted);
    if (startsAnew_) {
        startsAnew_ = false;
        ClearCookies();
        SetCredentials({}, {});
    }
    abort_.Reset();
    isBusy_ = true;
    isLate_ = false;
    return true;
}

void OzrHttpSession::End() {
    const std::lock_guard guard(lock_);
    isBusy_ = false;
    isConnected_ = false;
    if (isLate_ && lastError_ == socket_error::interrupted) Fail(http_error::noAnswer);
}

void OzrHttpSession::Disconnect() {
    const std::lock_guard guard(lock_);
    kept_.Close();
    if (isBusy_) abort_.Set();
}

void OzrHttpSession::GiveUp() {
    {
        const std::lock_guard guard(lock_);
        isLate_ = true;
    }
    Disconnect();
}

void OzrHttpSession::Cancel() {
    const std::lock_guard guard(lock_);
    isCancelled_ = true;
    abort_.Set();
}

void OzrHttpSession::StartAnew() {
    const std::lock_guard guard(lock_);
    startsAnew_ = true;
    kept_.Close();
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
    lastUrl_ = answeringUrl_ = request.url;
    if (lastUrl_.GetScheme() == UrlScheme::File)
        return AnswerFileUrl(method, lastUrl_, settings_.limits.longestBody, lastError_);
    if (!lastUrl_.IsHttp() || !Begin()) return nullptr;
    std::unique_ptr<OzrHttpResponse> response;
    try {
        response = Follow(request, stop);
    } catch (const std::system_error& error) { // no thread, no descriptor
        Fail(socket_error::FromErrno(error.code().value()));
    } catch (const std::bad_alloc&) {
        Fail(http_error::tooLarge);
    }
    End();
    return response;
}

// An answer that is not followed any further is the answer. It keeps the URL that was asked for.
std::unique_ptr<OzrHttpResponse> OzrHttpSession::Follow(OzrHttpRequest& request,
                                                        const plat::StopSignal* stop) {
    constexpr int mostRedirects = 10;
    OzrHttpSettings settings = settings_;
    if (request.patience.count() > 0)
        settings.sendTime = settings.connectTime = settings.lineTime = settings.bodyTime = request.patience;
    std::unique_ptr<OzrHttpResponse> response = Exchange({request, settings, &abort_, stop});
    std::optional<OzrHttpRequest> next;
    for (int count = 0; response && settings.followsRedirects && count < mostRedirects; count++) {
        next = RequestAfterRedirect(next ? *next : request, *response);
        if (!next) break;
        answeringUrl_ = next->url;
        response = Visit({*next, settings, &abort_, stop});
    }
    if (response) response->url = request.url;
    return response;
}

std::unique_ptr<OzrHttpResponse> OzrHttpSession::Visit(Trip trip) {
    if (trip.request.url.IsSameServer(baseUrl_)) return Exchange(trip);
    const std::shared_ptr<OzrHttpSession> neighbour = Neighbour(trip.request.url);
    neighbour->lastUrl_ = trip.request.url;
    std::unique_ptr<OzrHttpResponse> response = neighbour->Exchange(trip);
    neighbour->isConnected_ = false;
    if (!response) Fail(neighbour->lastError_);
    return response;
}

std::shared_ptr<OzrHttpSession> OzrHttpSession::Neighbour(const OzrUrl& url) {
    if (findNeighbour) {
        if (std::ranges::none_of(redirectedTo_, [&](const OzrUrl& each) { return each.IsSameServer(url); }))
            redirectedTo_.push_back(url);
        return findNeighbour(url);
    }
    for (const auto& each : ownNeighbours_)
        if (each->baseUrl_.IsSameServer(url)) return each;
    return ownNeighbours_.emplace_back(settings_.CreateSession(url));
}

std::string OzrHttpSession::Trip::Route() const {
    return std::string(UrlSchemeName(request.url.GetScheme())) + ' ' + HostWithPort(request.url) + ' ' +
           (proxy ? proxy->address.ToString() : "");
}

// The user is not asked twice for the same: another application may have asked before.
std::unique_ptr<OzrHttpResponse> OzrHttpSession::Exchange(Trip trip) {
    trip.proxy = ProxyFor(trip.request.url);
    const auto send = [&] { return SendInEitherForm(trip.request, [&] { return SendOnce(trip); }); };
    std::unique_ptr<OzrHttpResponse> response = send();
    if (!response || response->status != http_status::unauthorized) return response;
    TakeRefusal(*response);
    const auto known = settings_.SignIns().FindForServer(baseUrl_, realm_);
    if (!known || !trip.request.url.IsSameServer(baseUrl_)) return response;
    signIn_ = *known;
    isSignInOfUser_ = true;
    response = send();
    if (response && response->status == http_status::unauthorized) TakeRefusal(*response);
    return response;
}

// What the user has typed wrong is not sent again.
void OzrHttpSession::TakeRefusal(const OzrHttpResponse& refusal) {
    const std::string realm = BasicRealm(refusal).value_or("");
    refusedUser_ = isSignInOfUser_ && realm == realm_ ? signIn_.userName : "";
    if (!refusedUser_.empty()) {
        if (settings_.SignIns().FindForServer(baseUrl_, realm) == signIn_)
            settings_.SignIns().ForgetForServer(baseUrl_, realm);
        SetCredentials({}, {});
    }
    realm_ = realm;
}

// A server may close a kept connection just as a request is on its way. Only a GET can do no harm twice.
std::unique_ptr<OzrHttpResponse> OzrHttpSession::SendOnce(const Trip& trip) {
    const std::string route = trip.Route();
    const bool canBeRepeated = trip.request.method == "GET";
    std::unique_ptr<OzrSocket> socket = kept_.Take(route, canBeRepeated, plat::TickCount());
    std::unique_ptr<OzrHttpResponse> response;
    bool isUnheard = false;
    std::chrono::milliseconds roundTrip{0};
    if (socket) response = Converse(*socket, trip, isUnheard, roundTrip);
    if (!socket || (isUnheard && canBeRepeated)) {
        socket = std::make_unique<OzrSocket>();
        if (Connect(*socket, trip)) response = Converse(*socket, trip, isUnheard, roundTrip);
    }
    if (response && response->KeepsConnection() && socket->GetError() == 0)
        kept_.Keep(std::move(socket), route, {response->Patience(), roundTrip}, plat::TickCount());
    return response;
}

// Unheard: the connection ended before the first line of an answer.
std::unique_ptr<OzrHttpResponse> OzrHttpSession::Converse(OzrSocket& socket, const Trip& trip,
                                                          bool& isUnheard,
                                                          std::chrono::milliseconds& roundTrip) {
    OzrHttpRequest& request = trip.request;
    socket.StopOn(trip.abort, trip.stop);
    isConnected_ = true;
    HttpChannel channel{socket, trip.settings};
    HttpSendOptions options;
    options.cookies = cookies_.HeaderFor(request.url);
    options.isForProxy = trip.proxy && request.url.GetScheme() == UrlScheme::Http;
    if (options.isForProxy) options.proxySignIn = settings_.GetProxySignIn(*trip.proxy);
    if (request.url.IsSameServer(baseUrl_)) {
        options.userName = signIn_.userName;
        options.password = signIn_.password;
    }
    if (!request.Write(channel, options)) return Fail(request.error), nullptr;
    auto response = std::make_unique<OzrHttpResponse>();
    response->url = request.url;
    const uint32_t sent = plat::TickCount();
    const bool hasHead = response->ReadHead(channel);
    roundTrip = std::chrono::milliseconds(plat::TickCount() - sent);
    if (!hasHead || !response->ReadRest(channel)) {
        const int cause = socket.GetError();
        isUnheard = response->statusLine.empty() && cause != socket_error::timedOut &&
                    cause != socket_error::interrupted;
        return Fail(response->error), nullptr;
    }
    TakeCookies(*response);
    if (options.isForProxy && settings_.SignIns().IsRefusalOfProxy(trip.proxy->address, *response))
        response->status = http_status::unknownToProxy;
    return response;
}

bool OzrHttpSession::Connect(OzrSocket& socket, const Trip& trip) {
    const OzrUrl& url = trip.request.url;
    const std::chrono::milliseconds time = trip.settings.connectTime;
    if (!url.HasCleanHost()) return Fail(socket_error::hostNotFound);
    socket.StopOn(trip.abort, trip.stop);
    const HostAndPort peer =
        trip.proxy ? trip.proxy->address : HostAndPort{url.GetHost(), url.GetPortOrDefault()};
    const bool isConnected = socket.Connect(peer.host, peer.port, time);
    isViaProxy_ = isConnected && trip.proxy;
    if (!isConnected) return Fail(socket.GetError());
    if (url.GetScheme() != UrlScheme::Https) return true;
    if (trip.proxy && !OpenTunnel(socket, trip)) return false;
    return socket.StartTls(url.GetHost(), settings_.GetTrust(), time) || Fail(socket.GetError());
}

// What the proxy answers instead of a tunnel is not from the server, so only its status counts. Some say 401
// after a wrong password.
bool OzrHttpSession::OpenTunnel(OzrSocket& socket, const Trip& trip) {
    const std::string server = HostWithPort(trip.request.url);
    std::string head = "CONNECT " + server + ' ' + settings_.httpVersion + "\r\nHost: " + server +
                       "\r\nUser-Agent: " + settings_.userAgent + "\r\n";
    if (const HttpSignIn signIn = settings_.GetProxySignIn(*trip.proxy); !signIn.userName.empty())
        head += "Proxy-Authorization: " + BasicAuthorization(signIn) + "\r\n";
    socket.SendAll(head + "\r\n", trip.settings.lineTime);
    HttpChannel channel{socket, trip.settings};
    OzrHttpResponse answer;
    if (!answer.ReadHead(channel)) return Fail(answer.error);
    const bool isUnknown = answer.status == http_status::unauthorized;
    return answer.status / 100 == 2 || Fail(isUnknown ? http_status::unknownToProxy : answer.status);
}

void OzrHttpSession::TakeCookies(const OzrHttpResponse& response) {
    for (const OzrUrlParam& header : response.headers.All())
        if (DualStringEqualsIgnoreCase(header.name, "Set-Cookie"))
            cookies_.Take(header.value.GetMultiByte(), response.url, plat::UnixTime());
}
