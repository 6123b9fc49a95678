#include "engine/net/http/sign_in.h"

#include "engine/net/http/http_session_registry.h"
#include "engine/net/http/shell_password.h"
#include "engine/net/loader/ozr_request_loader.h"

namespace {

ScriptOrigin AskerIn(OzrContext& context) {
    return OzrRequestLoader::Of(context)->sandbox.CurrentOrigin();
}

// Empty when the user cancels, or cannot be asked now.
HttpSignIn Ask(OzrObject& caller, const OzrUrl& where, const HttpChallenge& challenge) {
    OzrContext& context = ContextOf(caller);
    auto question = std::make_unique<ShellPasswd>(where);
    question->asker = AskerIn(context);
    question->isAtProxy = challenge.isAtProxy;
    question->userName = challenge.refusedUser;
    question->wasRefused = !challenge.refusedUser.empty();
    question->certificates = challenge.certificates;
    HttpSignIn given;
    const ReplyHandler take = [&given](OzrObject&, ShellMessage& answer, OzrData&) {
        const auto& typed = static_cast<ShellPasswd&>(answer);
        if (typed.answer == ShellPasswd::SignedIn) given = {typed.userName, typed.password};
        return true;
    };
    if (!context.AskShell(caller, std::move(question), take)) context.Errors().Clear();
    return given;
}

// None: the user cannot be asked now.
std::optional<bool> AskForUse(OzrObject& caller, const OzrUrl& server, const ScriptOrigin& asker) {
    OzrContext& context = ContextOf(caller);
    auto question = std::make_unique<ShellPasswd>(server);
    question->asker = asker;
    question->asksForLeave = true;
    std::optional<bool> isAllowed;
    const ReplyHandler take = [&isAllowed](OzrObject&, ShellMessage& answer, OzrData&) {
        isAllowed = answer.answer == ShellPasswd::SignedIn;
        return true;
    };
    if (!context.AskShell(caller, std::move(question), take)) context.Errors().Clear();
    return isAllowed;
}

// True: the request is worth another try. A server can do without a certificate, but not without a password.
bool SettleUse(OzrObject& caller, const HttpChallenge& challenge) {
    OzrContext& context = ContextOf(caller);
    HttpSessionRegistry* sessions = context.Shell().GetSessionRegistry();
    if (challenge.use == SignInUse::Refused || !sessions) return false;
    const ScriptOrigin asker = AskerIn(context);
    const std::optional<bool> isAllowed = AskForUse(caller, challenge.server, asker);
    if (isAllowed) sessions->Settings().SignIns().SetUse(challenge.server, asker, *isAllowed);
    return isAllowed && (*isAllowed || challenge.scheme == HttpChallenge::Scheme::Certificate);
}

// Whoever cancels goes on without one, which is enough for some servers. Then false.
bool ChooseCertificate(OzrObject& caller, HttpChallenge challenge, ClientCertificates& certificates) {
    HttpSignIn given;
    do {
        given = Ask(caller, challenge.server, challenge);
        challenge.refusedUser = given.userName;
    } while (!certificates.Choose(challenge.server, given.userName, given.password));
    return !given.userName.empty();
}

// True: the host's sessions have the user's answer.
bool Answer(OzrObject& caller, const HttpChallenge& challenge) {
    if (challenge.use != SignInUse::Allowed) return SettleUse(caller, challenge);
    OzrContext& context = ContextOf(caller);
    const ScriptOrigin asker = AskerIn(context);
    HttpSessionRegistry* sessions = context.Shell().GetSessionRegistry();
    const std::shared_ptr<OzrHttpSession> session =
        sessions ? sessions->GetSession(challenge.server) : nullptr;
    if (!session) return false;
    if (challenge.scheme == HttpChallenge::Scheme::Certificate) {
        ClientCertificates& certificates = *sessions->Settings().Certificates();
        const bool hasChosen = ChooseCertificate(caller, challenge, certificates);
        if (!asker.IsServer() || asker.Server().IsSameServer(challenge.server)) return true;
        sessions->Settings().SignIns().SetUse(challenge.server, asker, hasChosen);
        if (!hasChosen) certificates.Forget(challenge.server); // its own applications ask again
        return true;
    }
    if (!challenge.isAtProxy) {
        const HttpSignIn given = Ask(caller, challenge.server, challenge);
        if (given.userName.empty()) return false;
        session->SignIn(challenge, {given, asker});
        return true;
    }
    const std::optional<HttpProxy> proxy = session->ProxyFor(challenge.server);
    if (!proxy) return false; // a server has no business to ask in a proxy's name
    const HttpSignIn given = Ask(caller, OzrUrl("http://" + proxy->address.ToString()), challenge);
    sessions->Settings().SignIns().SetForProxy(proxy->address, given);
    return !given.userName.empty();
}

} // namespace

void SendSignedIn(OzrObject* caller, UnnamedScheme unnamed,
                  const std::function<std::optional<HttpChallenge>()>& send) {
    using Scheme = HttpChallenge::Scheme;
    const bool canAsk = caller && ContextOf(*caller).Classes().GetEdition() == Edition::Run;
    for (;;) {
        const std::optional<HttpChallenge> challenge = send();
        if (!canAsk || !challenge) return;
        const bool isAnswerable =
            challenge->scheme == Scheme::Basic || challenge->scheme == Scheme::Certificate ||
            (challenge->scheme == Scheme::Unnamed && unnamed == UnnamedScheme::TakesPassword);
        if (!isAnswerable || !Answer(*caller, *challenge)) return;
    }
}
