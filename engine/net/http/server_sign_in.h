// The name and password that one session tells its server.
#pragma once

#include "engine/net/http/http_challenge.h"
#include "engine/net/http/known_sign_ins.h"

class ServerSignIn {
public:
    void Set(HttpSignIn ofScript); // whatever the user has said
    void SetTyped(HttpSignIn ofUser, std::string realm);
    const HttpSignIn& Get() const { return signIn_; }

    // The server has refused, and the challenge learns whom. True: the user has told this server already,
    // when another session asked, so the request is worth another try.
    bool Answer(HttpChallenge& challenge, KnownSignIns& known);

private:
    HttpSignIn signIn_;
    std::optional<std::string> typedFor_; // the realm; none: a script has set it
};
