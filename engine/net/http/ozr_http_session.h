// The client's side of one server. It combines what is kept from one request to the next, cookies, sign-in
// and the connection, and follows redirects.
#pragma once

#include "engine/net/http/exchange_switch.h"
#include "engine/net/http/http_cookies.h"
#include "engine/net/http/http_exchange.h"
#include "engine/net/http/server_sign_in.h"

// One thread at a time; Disconnect, GiveUp, Cancel, StartAnew and IsConnected may come from any.
class OzrHttpSession {
public:
    OzrHttpSession(const OzrHttpSettings& settings, const OzrUrl& url);
    OzrHttpSession(const OzrHttpSession&) = delete;
    OzrHttpSession& operator=(const OzrHttpSession&) = delete;

    std::unique_ptr<OzrHttpRequest> CreateRequest() const;
    bool Owns(const OzrHttpRequest& request) const { return request.sessionNumber == number_; }

    // File URLs are answered from the disk. The signal ends the exchange, like Disconnect.
    HttpAnswer Send(const std::string& method, OzrHttpRequest& request,
                    const plat::StopSignal* stop = nullptr);
    HttpAnswer Get(OzrHttpRequest& request) { return Send("GET", request); }
    HttpAnswer Post(OzrHttpRequest& request) { return Send("POST", request); }

    void Disconnect();                                       // ends the exchange that is running, if any
    void GiveUp();                                           // the same, as it takes too long
    void Cancel() { switch_.Cancel(); }                      // and every later one
    bool IsConnected() const { return switch_.isConnected; } // an exchange has its connection
    void Reset();                                            // disconnects and forgets the cookies
    void StartAnew(); // disconnects; the next exchange begins without cookies and sign-in

    // Once the user has signed in, they are part of that: who may not use it has some of its own.
    HttpCookies& CookiesFor(const std::optional<ScriptOrigin>& asker);
    void ClearCookies();

    const OzrUrl& GetBaseUrl() const { return baseUrl_; } // its server is the session's
    void SetBaseUrl(const OzrUrl& url) { baseUrl_ = url; }
    const OzrUrl& GetLastUrl() const { return lastUrl_; }
    void SetLastUrl(const OzrUrl& url) { lastUrl_ = url; } // also for what a cache or an archive answered

    // Sent to the session's own server only.
    void SetCredentials(std::string userName, std::string password) {
        signIn_.Set({std::move(userName), std::move(password)});
    }
    const std::string& GetUserName() const { return signIn_.Get().userName; }
    const std::string& GetPassword() const { return signIn_.Get().password; }

    // The user's answer to a server. Other sessions know it too, until that refuses it.
    void SignIn(const HttpChallenge& challenge, const KnownSignIn& typed);

    const HttpProxy& GetProxy() const { return settings_.proxy; }
    void SetProxy(HttpProxy proxy) { settings_.proxy = std::move(proxy); }
    std::optional<HttpProxy> ProxyFor(const OzrUrl& url) const; // none: the server is reached directly

    // A redirect to another server goes through that server's session, with its cookies and sign-in. Without
    // this function the session keeps such neighbours for itself.
    std::function<std::shared_ptr<OzrHttpSession>(const OzrUrl&)> findNeighbour;

    void CopyFrom(const OzrHttpSession& other); // cookies, sign-in, proxy and last URL

private:
    bool Begin();
    HttpAnswer Follow(OzrHttpRequest& request, const plat::StopSignal* stop);
    HttpAnswer Visit(OzrHttpRequest& request, const HttpMeans& means);
    HttpAnswer Exchange(OzrHttpRequest& request, const HttpMeans& means);
    HttpAnswer SendOnce(OzrHttpRequest& request, const HttpMeans& means);
    std::shared_ptr<OzrHttpSession> Neighbour(const OzrUrl& url);
    void TakeCookies(const OzrHttpResponse& response, HttpCookies& cookies);

    OzrHttpSettings settings_;
    const uint64_t number_;
    OzrUrl baseUrl_, lastUrl_;
    std::vector<OzrUrl> redirectedTo_; // other servers
    std::vector<std::shared_ptr<OzrHttpSession>> ownNeighbours_;
    HttpCookies cookies_;
    std::map<std::string, HttpCookies> cookiesOfStrangers_;
    ServerSignIn signIn_;
    KeptConnection kept_;
    ExchangeSwitch switch_;
    bool isViaProxy_ = false; // the last request was
    bool hasShownCertificate_ = false;
};
