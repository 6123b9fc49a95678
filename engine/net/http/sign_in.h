// Asks the user for the name and password that a server or a proxy demands.
#pragma once

#include "engine/net/http/ozr_http_response.h"

class OzrObject;

// The script waits in its call. True: the host's sessions have the answer, and the request is worth another
// try.
bool SignInAt(OzrObject& caller, const OzrUrl& server, bool isAtProxy);

// Whether the answer is a 401 or a 407 that takes name and password.
bool DemandsBasicSignIn(const OzrHttpResponse& response);
