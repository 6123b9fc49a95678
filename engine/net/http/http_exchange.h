// One request on its way to one server, and the answer: over the connection that was kept, or a new one.
#pragma once

#include "engine/net/http/http_answer.h"
#include "engine/net/http/kept_connection.h"
#include "engine/net/http/ozr_http_request.h"
#include "platform/base/system/stop_signal.h"

#include <atomic>

// What a session lends its exchanges, also those with the servers to which redirects lead.
struct HttpMeans {
    const OzrHttpSettings& settings;
    const plat::StopSignal *abort, *stop;
    std::atomic<bool>& isConnected; // set when there is a connection
    const OzrUrl& asked;            // before any redirect
};

class HttpExchange {
public:
    HttpExchange(const HttpMeans& means, KeptConnection& kept, OzrHttpRequest& request,
                 HttpSendOptions options, std::optional<HttpProxy> proxy);

    HttpAnswer Send(); // once

    bool HasShownCertificate() const { return hasShownCertificate_; }

private:
    std::unique_ptr<OzrHttpResponse> Converse();
    bool IsRefusalOfProxy(const OzrHttpResponse& response) const;
    void TakeRefusal(const OzrHttpResponse& response);
    bool IsRedirected() const;
    void AddReason(const std::string& reason);
    void TakeCertificateRefusal(const OzrHttpResponse* response);
    bool Connect();
    bool OpenTunnel();
    std::string Route() const;
    ClientCertificates::Peer Peer() const;
    bool Fail(int code);

    const HttpMeans means_;
    KeptConnection& kept_;
    OzrHttpRequest& request_;
    HttpSendOptions options_;
    const std::optional<HttpProxy> proxy_;

    std::unique_ptr<OzrSocket> socket_;
    std::chrono::milliseconds roundTrip_{0};
    bool isNew_ = false; // the connection
    bool hasShownCertificate_ = false;
    bool isUnheard_ = false; // the connection has ended before the first line of an answer
    int error_ = 0;
    std::string reason_;                     // what else is known of a failure, in English
    std::optional<HttpChallenge> challenge_; // of the answer, or of the proxy in place of a tunnel
};
