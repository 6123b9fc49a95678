#include "engine/net/http/http_exchange.h"

#include "engine/net/http/known_sign_ins.h"
#include "engine/text/ignore_case.h"
#include "platform/base/system/clock.h"

#include <algorithm>

using namespace std::chrono_literals;

namespace {

std::string HostWithPort(const OzrUrl& url) {
    return url.GetHost() + ':' + std::to_string(url.GetPortOrDefault());
}

bool AskForTunnel(HttpChannel channel, const OzrUrl& url, const std::string& signIn,
                  OzrHttpResponse& answer) {
    const OzrHttpSettings& settings = channel.settings;
    const std::string server = HostWithPort(url);
    std::string head = "CONNECT " + server + ' ' + settings.httpVersion + "\r\nHost: " + server +
                       "\r\nUser-Agent: " + settings.userAgent + "\r\n";
    if (!signIn.empty()) head += std::string(proxySignInHeader) + ": " + signIn + "\r\n";
    channel.socket.SendAll(head + "\r\n", settings.lineTime);
    return answer.ReadHead(channel);
}

} // namespace

HttpExchange::HttpExchange(const HttpMeans& means, KeptConnection& kept, OzrHttpRequest& request,
                           HttpSendOptions options, std::optional<HttpProxy> proxy)
    : means_(means), kept_(kept), request_(request), options_(std::move(options)), proxy_(std::move(proxy)) {
    if (!proxy_) return;
    options_.isForProxy = request.url.GetScheme() == UrlScheme::Http;
    SignInAtProxy known = means.settings.SignIns().FindForProxy(*proxy_);
    options_.proxySignIn = std::move(known.signIn);
    options_.farProxy = std::move(known.farProxy);
}

bool HttpExchange::Fail(int code) {
    error_ = code;
    return false;
}

// A connection that has shown a certificate serves only those who may use that.
std::string HttpExchange::Route() const {
    const ClientCertificates::Peer peer = Peer();
    return std::string(UrlSchemeName(request_.url.GetScheme())) + ' ' + HostWithPort(request_.url) + ' ' +
           (proxy_ ? proxy_->address.ToString() : "") + (peer.isRedirected ? " redirected" : "") +
           (peer.strangers.empty() ? "" : " for " + request_.asker->ToString());
}

// The applications of this machine are those of whoever has set up its certificates.
ClientCertificates::Peer HttpExchange::Peer() const {
    if (request_.url.GetScheme() != UrlScheme::Https) return {request_.url, IsRedirected()};
    Strangers strangers = means_.settings.SignIns().StrangersAt(request_.url, request_.asker);
    for (Stranger& each : strangers) each.isRefused |= request_.isInBackground;
    return {request_.url, IsRedirected(), std::move(strangers)};
}

// Other certificates are shown there, so other connections serve.
bool HttpExchange::IsRedirected() const {
    return request_.url.GetScheme() == UrlScheme::Https &&
           !EqualsIgnoreCase(request_.url.GetHost(), means_.asked.GetHost());
}

// A server may close a kept connection just as a request is on its way. Only a GET can do no harm twice.
HttpAnswer HttpExchange::Send() {
    const bool canBeRepeated = request_.method == "GET";
    const std::string route = Route();
    std::unique_ptr<OzrHttpResponse> response;
    socket_ = kept_.Take(route, canBeRepeated, plat::TickCount());
    if (socket_) response = Converse();
    isNew_ = !socket_ || (isUnheard_ && canBeRepeated);
    if (isNew_) response = Connect() ? Converse() : nullptr;
    if (socket_) TakeCertificateRefusal(response.get());
    if (response && response->KeepsConnection() && socket_->GetError() == 0)
        kept_.Keep(std::move(socket_), route, {response->Patience(), roundTrip_}, plat::TickCount());
    const int error = response ? 0 : error_; // the kept connection may have failed before the new one served
    return {std::move(response), error, std::move(reason_), std::move(challenge_), request_.url};
}

std::unique_ptr<OzrHttpResponse> HttpExchange::Converse() {
    socket_->StopOn(means_.abort, means_.stop);
    means_.isConnected = true;
    HttpChannel channel{*socket_, means_.settings};
    if (!request_.Write(channel, options_)) return Fail(request_.error), nullptr;
    auto response = std::make_unique<OzrHttpResponse>();
    response->url = request_.url;
    const uint32_t sent = plat::TickCount();
    const bool hasHead = response->ReadHead(channel);
    roundTrip_ = std::chrono::milliseconds(plat::TickCount() - sent);
    if (!hasHead || !response->ReadRest(channel)) {
        const int cause = socket_->GetError();
        isUnheard_ = response->statusLine.empty() && cause != socket_error::timedOut &&
                     cause != socket_error::interrupted;
        return Fail(response->error), nullptr;
    }
    if (options_.isForProxy && IsRefusalOfProxy(*response)) response->status = http_status::unknownToProxy;
    TakeRefusal(*response);
    return response;
}

// Some proxies say 407 only to those who name nobody, and 401, like a server, after a wrong password. Not
// every proxy marks what it hands on, but what it answers instead of a tunnel is its own.
bool HttpExchange::IsRefusalOfProxy(const OzrHttpResponse& response) const {
    const std::string signIn = options_.proxySignIn.userName.empty()
                                   ? request_.GetHeader(proxySignInHeader)
                                   : BasicAuthorization(options_.proxySignIn);
    const bool cameThrough = proxy_->isTestServer || !response.GetHeader("Via").empty();
    if (response.status != http_status::unauthorized || cameThrough || signIn.empty()) return false;
    OzrHttpSettings settings = means_.settings;
    settings.connectTime = settings.lineTime = std::min<std::chrono::milliseconds>(settings.lineTime, 10s);
    OzrSocket socket;
    socket.StopOn(means_.abort, means_.stop);
    OzrHttpResponse answer;
    return socket.Connect(proxy_->address.host, proxy_->address.port, settings.connectTime) &&
           AskForTunnel({socket, settings}, request_.url, signIn, answer) &&
           answer.status == http_status::unauthorized;
}

void HttpExchange::TakeRefusal(const OzrHttpResponse& response) {
    challenge_ = ChallengeIn(response);
    if (!challenge_ || !challenge_->isAtProxy) return;
    if (proxy_ && proxy_->isTestServer) challenge_->farProxy = response.GetHeader(farProxyHeader);
    if (challenge_->farProxy == options_.farProxy) challenge_->refusedUser = options_.proxySignIn.userName;
}

void HttpExchange::AddReason(const std::string& reason) {
    reason_ += (reason_.empty() ? "" : "; ") + reason;
}

// A server that misses a certificate, or gets a wrong one, ends the connection; with TLS 1.3 that shows only
// in place of the answer. Others answer 400, and end it then.
void HttpExchange::TakeCertificateRefusal(const OzrHttpResponse* response) {
    constexpr int badRequest = 400;
    if (!response) reason_ = socket_->GetReason();
    const CertificateDemand* demand = socket_->GetDemand();
    if (!demand) return;
    const ClientCertificates::Answer& given = *demand->answer;
    hasShownCertificate_ = !given.shown.empty();
    const bool isCut = !response && error_ != http_error::noAnswer && error_ != socket_error::interrupted;
    const bool isTurnedAway = response && response->status == badRequest && !response->KeepsConnection();
    if (!given.mustAsk && (!isNew_ || !(isCut || isTurnedAway))) return;
    if (response)
        reason_ = given.shown.empty() ? "it wants a client certificate"
                                      : "it may not accept the client certificate \"" + given.shown + '"';
    else
        Fail(socket_error::certificateWanted);
    for (const ClientCertificates::Offer& each : given.candidates)
        if (given.shown.empty() && each.isLocked)
            AddReason("nobody can be asked here for the passphrase of \"" + each.name + '"');
    const std::string unusable = demand->known->UnusableEntries();
    if (!unusable.empty()) AddReason("no certificate with its key in ClientCertificates: " + unusable);
    if (given.mustAsk)
        reason_.clear();
    else
        demand->known->Forget(request_.url);
    const bool canChooseAnother = !given.shown.empty() && given.candidates.size() > 1;
    if (!given.mustAsk && !canChooseAnother) return;
    challenge_ = {.scheme = HttpChallenge::Scheme::Certificate,
                  .realm = {},
                  .server = request_.url,
                  .refusedUser = given.shown,
                  .certificates = given.candidates,
                  .strangers = given.strangers};
}

bool HttpExchange::Connect() {
    const OzrUrl& url = request_.url;
    const std::chrono::milliseconds time = means_.settings.connectTime;
    if (!url.HasCleanHost()) return Fail(socket_error::hostNotFound);
    socket_ = std::make_unique<OzrSocket>();
    socket_->StopOn(means_.abort, means_.stop);
    const HostAndPort peer = proxy_ ? proxy_->address : HostAndPort{url.GetHost(), url.GetPortOrDefault()};
    if (!socket_->Connect(peer.host, peer.port, time)) return Fail(socket_->GetError());
    if (url.GetScheme() != UrlScheme::Https) return true;
    if (proxy_ && !OpenTunnel()) return false;
    const OzrHttpSettings& settings = means_.settings;
    return socket_->StartTls(url.GetHost(), settings.GetTrust(), time,
                             {settings.Certificates(), Peer(), settings.canAskForCertificate}) ||
           Fail(socket_->GetError());
}

// What the proxy answers instead of a tunnel is not from the server, so only its status and its question
// count. Some say 401 after a wrong password.
bool HttpExchange::OpenTunnel() {
    const HttpSignIn& known = options_.proxySignIn;
    OzrHttpResponse answer;
    answer.url = request_.url;
    if (!AskForTunnel({*socket_, means_.settings}, request_.url,
                      known.userName.empty() ? "" : BasicAuthorization(known), answer))
        return Fail(answer.error);
    if (answer.status / 100 == 2) return true;
    if (answer.status == http_status::unauthorized) answer.status = http_status::unknownToProxy;
    TakeRefusal(answer);
    return Fail(answer.status);
}
