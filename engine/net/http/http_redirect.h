// The request that follows an answer which says "look there".
#pragma once

#include "engine/net/http/ozr_http_request.h"
#include "engine/net/http/ozr_http_response.h"

// None when the answer is no redirect, or one that must not be followed: to a file, or from https to http.
std::optional<OzrHttpRequest> RequestAfterRedirect(const OzrHttpRequest& request,
                                                   const OzrHttpResponse& answer);
