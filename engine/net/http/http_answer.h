// What came of a request.
#pragma once

#include "engine/net/http/http_challenge.h"
#include "engine/net/http/ozr_http_response.h"

#include <memory>

struct HttpAnswer {
    explicit operator bool() const { return response != nullptr; }
    OzrHttpResponse* operator->() const { return response.get(); }

    std::unique_ptr<OzrHttpResponse> response = nullptr; // null when no whole one came
    int error = 0;                                       // then
    std::string reason = {};                             // what else is known of a failure
    std::optional<HttpChallenge> challenge = {};         // what the user could answer to get another one
    OzrUrl answeringUrl = {};                            // where redirects have led
};
