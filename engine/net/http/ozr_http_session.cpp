#include "engine/net/http/ozr_http_session.h"

#include "engine/net/http/http_redirect.h"
#include "engine/net/http/known_sign_ins.h"
#include "engine/net/http/path_forms.h"
#include "engine/net/loader/file_answer.h"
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

void OzrHttpSession::SignIn(const HttpChallenge& challenge, const KnownSignIn& typed) {
    signIn_.SetTyped(typed.signIn, challenge.realm);
    settings_.SignIns().SetForServer(challenge.server, challenge.realm, typed);
}

void OzrHttpSession::CopyFrom(const OzrHttpSession& other) {
    cookies_ = other.cookies_;
    cookiesOfStrangers_ = other.cookiesOfStrangers_;
    hasShownCertificate_ = other.hasShownCertificate_;
    lastUrl_ = other.lastUrl_;
    settings_.proxy = other.settings_.proxy;
    signIn_ = other.signIn_;
    if (!other.findNeighbour) return;
    for (const OzrUrl& server : other.redirectedTo_) {
        const std::shared_ptr<OzrHttpSession> original = other.findNeighbour(server),
                                              copy = Neighbour(server);
        copy->cookies_ = original->cookies_;
        copy->cookiesOfStrangers_ = original->cookiesOfStrangers_;
        copy->hasShownCertificate_ = original->hasShownCertificate_;
        copy->signIn_ = original->signIn_;
    }
}

HttpCookies& OzrHttpSession::CookiesFor(const std::optional<ScriptAsker>& asker) {
    const bool isSignedIn = hasShownCertificate_ || signIn_.IsTyped();
    if (!asker || !isSignedIn || !signIn_.For(baseUrl_, asker, settings_.SignIns()).userName.empty() ||
        settings_.SignIns().StrangersAt(baseUrl_, asker).empty())
        return cookies_;
    return cookiesOfStrangers_[asker->ToString()];
}

void OzrHttpSession::ClearCookies() {
    cookies_.Clear();
    cookiesOfStrangers_.clear();
}

std::optional<HttpProxy> OzrHttpSession::ProxyFor(const OzrUrl& url) const {
    const HttpProxy proxy = settings_.chooseProxy ? settings_.chooseProxy(url) : settings_.proxy;
    return url.IsHttp() && proxy.Serves(url) ? std::optional(proxy) : std::nullopt;
}

// False: the session was cancelled.
bool OzrHttpSession::Begin() {
    switch (switch_.Begin()) {
    case ExchangeSwitch::Begun::Cancelled: return false;
    case ExchangeSwitch::Begun::Anew:
        kept_.Close(); // an exchange that was just over may have left its own
        ClearCookies();
        SetCredentials({}, {});
        break;
    case ExchangeSwitch::Begun::Normally: break;
    }
    return true;
}

void OzrHttpSession::Disconnect() {
    kept_.Close();
    switch_.Disconnect();
}

void OzrHttpSession::GiveUp() {
    kept_.Close();
    switch_.GiveUp();
}

void OzrHttpSession::StartAnew() {
    kept_.Close();
    switch_.StartAnew();
}

void OzrHttpSession::Reset() {
    Disconnect();
    ClearCookies();
}

HttpAnswer OzrHttpSession::Send(const std::string& method, OzrHttpRequest& request,
                                const plat::StopSignal* stop) {
    request.method = method;
    lastUrl_ = request.url;
    if (lastUrl_.GetScheme() == UrlScheme::File)
        return AnswerFileUrl(method, lastUrl_, settings_.limits.longestBody);
    HttpAnswer answer{.answeringUrl = lastUrl_};
    if (!lastUrl_.IsHttp()) return answer;
    answer.error = socket_error::interrupted;
    if (!Begin()) return answer;
    try {
        answer = Follow(request, stop);
    } catch (const std::system_error& error) { // no thread, no descriptor
        answer.error = socket_error::FromErrno(error.code().value());
    } catch (const std::bad_alloc&) {
        answer.error = http_error::tooLarge;
    }
    if (switch_.End() && answer.error == socket_error::interrupted) answer.error = http_error::noAnswer;
    return answer;
}

// An answer that is not followed any further is the answer. It keeps the URL that was asked for.
HttpAnswer OzrHttpSession::Follow(OzrHttpRequest& request, const plat::StopSignal* stop) {
    constexpr int mostRedirects = 10;
    OzrHttpSettings settings = settings_;
    if (request.patience.count() > 0)
        settings.sendTime = settings.connectTime = settings.lineTime = settings.bodyTime = request.patience;
    const HttpMeans means{settings, switch_.Signal(), stop, switch_.isConnected, request.url};
    HttpAnswer answer = Exchange(request, means);
    std::optional<OzrHttpRequest> next;
    for (int count = 0; answer && settings.followsRedirects && count < mostRedirects; count++) {
        next = RequestAfterRedirect(next ? *next : request, *answer.response);
        if (!next) break;
        answer = Visit(*next, means);
    }
    if (answer) answer->url = request.url;
    return answer;
}

HttpAnswer OzrHttpSession::Visit(OzrHttpRequest& request, const HttpMeans& means) {
    if (request.url.IsSameServer(baseUrl_)) return Exchange(request, means);
    const std::shared_ptr<OzrHttpSession> neighbour = Neighbour(request.url);
    neighbour->lastUrl_ = request.url;
    return neighbour->Exchange(request, means);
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

// The user is not asked twice for the same: another application may have asked before.
HttpAnswer OzrHttpSession::Exchange(OzrHttpRequest& request, const HttpMeans& means) {
    constexpr int mostTries = 3; // each refusal can be for another realm
    const auto send = [&] { return SendInEitherForm(request, [&] { return SendOnce(request, means); }); };
    HttpAnswer answer = send();
    for (int tries = 1;
         answer.challenge && !answer.challenge->isAtProxy && request.url.IsSameServer(baseUrl_); tries++) {
        if (!signIn_.Answer(*answer.challenge, request.asker, settings_.SignIns()) || tries == mostTries)
            break;
        answer = send();
    }
    return answer;
}

HttpAnswer OzrHttpSession::SendOnce(OzrHttpRequest& request, const HttpMeans& means) {
    HttpCookies& cookies = CookiesFor(request.asker);
    HttpSendOptions options{.cookies = cookies.HeaderFor(request.url)};
    if (request.url.IsSameServer(baseUrl_))
        options.signIn = signIn_.For(baseUrl_, request.asker, settings_.SignIns());
    const std::string userName = options.signIn.userName;
    const std::optional<HttpProxy> proxy = ProxyFor(request.url);
    isViaProxy_ = proxy.has_value();
    HttpExchange exchange(means, kept_, request, std::move(options), proxy);
    HttpAnswer answer = exchange.Send();
    hasShownCertificate_ |= exchange.HasShownCertificate();
    if (!answer) return answer;
    TakeCookies(*answer.response, cookies);
    answer->isPersonal = !userName.empty() || exchange.HasShownCertificate();
    const auto& onSignedIn = settings_.SignIns().onSignedIn;
    if (onSignedIn && !userName.empty() && !answer.challenge) onSignedIn(request.url, userName);
    return answer;
}

void OzrHttpSession::TakeCookies(const OzrHttpResponse& response, HttpCookies& cookies) {
    for (const OzrUrlParam& header : response.headers.All())
        if (DualStringEqualsIgnoreCase(header.name, "Set-Cookie"))
            cookies.Take(header.value.GetMultiByte(), response.url, plat::UnixTime());
}
