// The name and password that one session tells its server.
#pragma once

#include "engine/net/http/http_challenge.h"
#include "engine/net/http/known_sign_ins.h"

class ServerSignIn {
public:
    void Set(HttpSignIn ofScript); // whatever the user has said
    void SetTyped(HttpSignIn ofUser, std::string realm);
    const HttpSignIn& Get() const { return signIn_; }
    bool IsTyped() const { return typedFor_.has_value(); }
    // What a request tells. Not every asker may use what the user has typed.
    HttpSignIn For(const OzrUrl& server, const std::optional<ScriptAsker>& asker,
                   const KnownSignIns& known) const;

    // The server has refused, and the challenge learns whom. True: the user has told this server already,
    // when another session asked, so the request is worth another try.
    bool Answer(HttpChallenge& challenge, const std::optional<ScriptAsker>& asker, KnownSignIns& known);

private:
    HttpSignIn signIn_;
    std::optional<std::string> typedFor_; // the realm; none: a script has set it
};
