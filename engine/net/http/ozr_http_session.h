// The client's side of one server: makes requests, sends them, and keeps cookies, sign-in and the
// connection.
#pragma once

#include "engine/net/http/http_cookies.h"
#include "engine/net/http/kept_connection.h"
#include "engine/net/http/ozr_http_request.h"
#include "engine/net/http/ozr_http_response.h"
#include "platform/base/system/stop_signal.h"

#include <atomic>
#include <memory>
#include <mutex>

// One thread at a time; Disconnect, GiveUp, Cancel, StartAnew and IsConnected may come from any.
class OzrHttpSession {
public:
    OzrHttpSession(const OzrHttpSettings& settings, const OzrUrl& url);
    OzrHttpSession(const OzrHttpSession&) = delete;
    OzrHttpSession& operator=(const OzrHttpSession&) = delete;

    std::unique_ptr<OzrHttpRequest> CreateRequest() const;
    bool Owns(const OzrHttpRequest& request) const { return request.sessionNumber == number_; }

    // Null when no whole answer came; GetLastError then says why. File URLs are answered from the disk. The
    // signal ends the exchange, like Disconnect.
    std::unique_ptr<OzrHttpResponse> Send(const std::string& method, OzrHttpRequest& request,
                                          const plat::StopSignal* stop = nullptr);
    std::unique_ptr<OzrHttpResponse> Get(OzrHttpRequest& request) { return Send("GET", request); }
    std::unique_ptr<OzrHttpResponse> Post(OzrHttpRequest& request) { return Send("POST", request); }

    void Disconnect();        // ends the exchange that is running, if any
    void GiveUp();            // the same, as it takes too long
    void Cancel();            // and every later one
    bool IsConnected() const; // an exchange has its connection
    void Reset();             // disconnects and forgets the cookies
    void StartAnew();         // disconnects; the next exchange begins without cookies and sign-in

    const HttpCookies& GetCookies() const { return cookies_; }
    void ClearCookies() { cookies_.Clear(); }

    const OzrUrl& GetBaseUrl() const { return baseUrl_; } // its server is the session's
    void SetBaseUrl(const OzrUrl& url) { baseUrl_ = url; }
    const OzrUrl& GetLastUrl() const { return lastUrl_; }
    void SetLastUrl(const OzrUrl& url) { lastUrl_ = url; } // also for what a cache or an archive answered

    // Sent to the session's own server only.
    void SetCredentials(std::string userName, std::string password);
    const std::string& GetUserName() const { return signIn_.userName; }
    const std::string& GetPassword() const { return signIn_.password; }

    // The user's answer to the last refusal. Other sessions know it too, until the server refuses it.
    void SignIn(const HttpSignIn& typed);
    const std::string& RefusedUser() const {
        return refusedUser_;
    } // empty: the server has only asked for one

    const HttpProxy& GetProxy() const { return settings_.proxy; }
    void SetProxy(HttpProxy proxy) { settings_.proxy = std::move(proxy); }
    std::optional<HttpProxy> ProxyFor(const OzrUrl& url) const; // none: the server is reached directly

    // A redirect to another server goes through that server's session, with its cookies and sign-in. Without
    // this function the session keeps such neighbours for itself.
    std::function<std::shared_ptr<OzrHttpSession>(const OzrUrl&)> findNeighbour;
    const OzrUrl& GetAnsweringUrl() const { return answeringUrl_; } // where the last request has led

    int GetLastError() const { return lastError_; }
    void CopyFrom(const OzrHttpSession& other); // cookies, sign-in, proxy and last URL

private:
    bool Begin();
    void End();
    bool Fail(int code);
    std::unique_ptr<OzrHttpResponse> Follow(OzrHttpRequest& request, const plat::StopSignal* stop);
    std::shared_ptr<OzrHttpSession> Neighbour(const OzrUrl& url);

    // One request on its way to one server.
    struct Trip {
        OzrHttpRequest& request;
        const OzrHttpSettings& settings;
        const plat::StopSignal *abort, *stop;
        std::optional<HttpProxy> proxy = {};

        std::string Route() const; // connections with the same one can stand in for each other
    };
    std::unique_ptr<OzrHttpResponse> Visit(Trip trip);
    std::unique_ptr<OzrHttpResponse> Exchange(Trip trip);
    void TakeSignIn(const OzrHttpSession& other);
    std::unique_ptr<OzrHttpResponse> SendOnce(const Trip& trip);
    void TakeRefusal(const OzrHttpResponse& refusal);
    std::unique_ptr<OzrHttpResponse> Converse(OzrSocket& socket, const Trip& trip, bool& isUnheard,
                                              std::chrono::milliseconds& roundTrip);
    bool Connect(OzrSocket& socket, const Trip& trip);
    bool OpenTunnel(OzrSocket& socket, const Trip& trip);
    void TakeCookies(const OzrHttpResponse& response);

    OzrHttpSettings settings_;
    const uint64_t number_;
    OzrUrl baseUrl_, lastUrl_, answeringUrl_;
    std::vector<OzrUrl> redirectedTo_; // other servers
    std::vector<std::shared_ptr<OzrHttpSession>> ownNeighbours_;
    HttpCookies cookies_;
    HttpSignIn signIn_;
    std::string realm_;           // which the server has named last
    bool isSignInOfUser_ = false; // for that realm
    std::string refusedUser_;
    bool isViaProxy_ = false; // the last connection was
    int lastError_ = 0;
    KeptConnection kept_;

    mutable std::mutex lock_; // for what follows
    plat::StopSignal abort_;
    bool isBusy_ = false, isLate_ = false, isCancelled_ = false, startsAnew_ = false;
    std::atomic<bool> isConnected_ = false;
};
