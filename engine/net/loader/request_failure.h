// Failed requests as script errors that tell what the server said.
#pragma once

#include "engine/net/loader/request_resolver.h"

class OzrContext;

// For a status that means failure.
void RaiseRequestFailure(OzrContext& context, const OzrUrl& url, IOzrResponse& response,
                         const std::string& reason);

// For an error that a script on the server reports: "Method=App; Code=12; Message=Bad input".
void RaiseServerError(OzrContext& context, const OzrUrl& url, IOzrResponse& response);
