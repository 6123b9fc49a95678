// What a server or a proxy wants to know of the user before it answers.
#pragma once

#include "engine/net/sockets/client_certificates.h"

#include <optional>
#include <string>

class OzrHttpResponse;

struct HttpChallenge {
    // How the name and password are to be sent: only Basic can be answered. Or one of the certificates.
    enum class Scheme { Unnamed, Basic, Other, Certificate };

    Scheme scheme = Scheme::Unnamed;
    std::string realm;
    OzrUrl server;           // that was asked, also when its proxy has refused
    bool isAtProxy = false;  // which wants to know who asks
    std::string farProxy{};  // that one, if it lies behind the designer
    std::string refusedUser; // whom, or which certificate, the user has named last; empty: it has only asked
    std::vector<ClientCertificates::Offer> certificates = {};
    Strangers strangers = {}; // the user has told the server already, but not for them
};

// None unless the answer is a 401 or a 407.
std::optional<HttpChallenge> ChallengeIn(const OzrHttpResponse& response);
