// The one place where the user is asked for the name and password that a server or a proxy demands, and
// whether others may use what he has at a server.
#pragma once

#include "engine/net/http/http_challenge.h"

#include <functional>

class OzrObject;

// Whether a refusal that names no scheme is one that a name and password would mend.
enum class UnnamedScheme { IsFinal, TakesPassword };

// Sends until nobody refuses any more, or the user gives up. `send` tells what its answer has asked for. The
// caller's script waits in its call; without a caller nobody is asked.
void SendSignedIn(OzrObject* caller, UnnamedScheme unnamed,
                  const std::function<std::optional<HttpChallenge>()>& send);

// Whether the running script and its application may have what the user has at the server. He is asked once.
bool MayUseWhatIsAt(const OzrUrl& server, OzrObject& caller);
