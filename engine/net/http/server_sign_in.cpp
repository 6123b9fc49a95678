#include "engine/net/http/server_sign_in.h"

void ServerSignIn::Set(HttpSignIn ofScript) {
    signIn_ = std::move(ofScript);
    typedFor_.reset();
}

void ServerSignIn::SetTyped(HttpSignIn ofUser, std::string realm) {
    signIn_ = std::move(ofUser);
    typedFor_ = std::move(realm);
}

HttpSignIn ServerSignIn::For(const OzrUrl& server, const std::optional<ScriptAsker>& asker,
                             const KnownSignIns& known) const {
    const bool mayUse = !typedFor_ || known.StrangersAt(server, *typedFor_, asker).empty();
    return mayUse ? signIn_ : HttpSignIn();
}

// What the user has typed wrong is not sent again.
bool ServerSignIn::Answer(HttpChallenge& challenge, const std::optional<ScriptAsker>& asker,
                          KnownSignIns& known) {
    using Scheme = HttpChallenge::Scheme;
    if (challenge.scheme != Scheme::Basic && challenge.scheme != Scheme::Unnamed) return false;
    if (known.FindForServer(challenge.server, challenge.realm)) {
        challenge.strangers = known.StrangersAt(challenge.server, challenge.realm, asker);
        if (!challenge.strangers.empty()) return false;
    }
    if (typedFor_ == challenge.realm) {
        challenge.refusedUser = signIn_.userName;
        known.ForgetForServer(challenge.server, challenge.realm, signIn_);
        Set({});
    }
    const std::optional<KnownSignIn> told = known.FindForServer(challenge.server, challenge.realm);
    if (told) SetTyped(told->signIn, challenge.realm);
    return told.has_value();
}
