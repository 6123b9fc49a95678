#include "engine/net/http/sign_in.h"

#include "engine/core/object/silent_attempt.h"
#include "engine/net/http/http_session_registry.h"
#include "engine/net/http/shell_password.h"
#include "engine/net/loader/ozr_request_loader.h"

#include <algorithm>

namespace {

ScriptAsker AskerIn(OzrContext& context) {
    return OzrRequestLoader::Of(context)->sandbox.CurrentAsker();
}

// Not called when the user cannot be asked now.
using TakeAnswer = std::function<void(const ShellPasswd& answer)>;

void AskUser(OzrObject& caller, std::unique_ptr<ShellPasswd> question, const TakeAnswer& take) {
    OzrContext& context = ContextOf(caller);
    const SilentAttempt attempt(context.Errors());
    context.AskShell(caller, std::move(question), [&take](OzrObject&, ShellMessage& answer, OzrData&) {
        return take(static_cast<ShellPasswd&>(answer)), true;
    });
}

// Empty when the user cancels, or cannot be asked now.
HttpSignIn Ask(OzrObject& caller, const OzrUrl& where, const HttpChallenge& challenge) {
    auto question = std::make_unique<ShellPasswd>(where);
    const ScriptAsker asker = AskerIn(ContextOf(caller));
    const std::vector<ScriptOrigin> strangers = asker.StrangersAt(where);
    const bool isOfServer = asker.script.Server().IsSameServer(where) && strangers.empty();
    if (!challenge.isAtProxy && !isOfServer) question->asker = NamesOf(strangers);
    question->isAtProxy = challenge.isAtProxy;
    question->userName = challenge.refusedUser;
    question->wasRefused = !challenge.refusedUser.empty();
    question->certificates = challenge.certificates;
    HttpSignIn given;
    AskUser(caller, std::move(question), [&given](const ShellPasswd& answer) {
        if (answer.answer == ShellPasswd::SignedIn) given = {answer.userName, answer.password};
    });
    return given;
}

// None: the user cannot be asked now.
std::optional<bool> AskForUse(OzrObject& caller, const OzrUrl& server, const ScriptOrigin& guest) {
    auto question = std::make_unique<ShellPasswd>(server);
    question->asker = guest.ToString();
    question->asksForLeave = true;
    std::optional<bool> isAllowed;
    AskUser(caller, std::move(question),
            [&isAllowed](const ShellPasswd& answer) { isAllowed = answer.answer == ShellPasswd::SignedIn; });
    return isAllowed;
}

// None: whoever has been refused before is not asked about again.
std::optional<bool> AskForAll(OzrObject& caller, const OzrUrl& server, const Strangers& strangers,
                              GuestBook& guests) {
    if (std::ranges::any_of(strangers, &Stranger::isRefused)) return {};
    const bool isTestRun = OzrRequestLoader::Of(ContextOf(caller))->sandbox.isTestRun; // all have one origin
    for (const Stranger& each : strangers) {
        const std::optional<bool> isAllowed = AskForUse(caller, server, each.origin);
        if (isAllowed) guests.Answer(server, each.origin, *isAllowed, !isTestRun);
        if (!isAllowed.value_or(false)) return isAllowed;
    }
    return true;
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

// A stranger who gets none leaves the choice to the server's own applications.
void SettleCertificate(OzrObject& caller, const HttpChallenge& challenge, const OzrHttpSettings& settings) {
    const bool hasChosen = ChooseCertificate(caller, challenge, *settings.Certificates());
    for (const ScriptOrigin& each : AskerIn(ContextOf(caller)).StrangersAt(challenge.server)) {
        settings.SignIns().guests.Answer(challenge.server, each, hasChosen, false);
        if (!hasChosen) settings.Certificates()->Forget(challenge.server);
    }
}

// True: the host's sessions have the user's answer, and the request is worth another try.
bool Answer(OzrObject& caller, const HttpChallenge& challenge) {
    OzrContext& context = ContextOf(caller);
    HttpSessionRegistry* sessions = context.Shell().GetSessionRegistry();
    const std::shared_ptr<OzrHttpSession> session =
        sessions ? sessions->GetSession(challenge.server) : nullptr;
    if (!session) return false;
    const bool wantsCertificate = challenge.scheme == HttpChallenge::Scheme::Certificate;
    if (!challenge.strangers.empty()) {
        const std::optional<bool> isAllowed =
            AskForAll(caller, challenge.server, challenge.strangers, sessions->Settings().SignIns().guests);
        return isAllowed && (*isAllowed || wantsCertificate); // a server can do without that
    }
    if (wantsCertificate) return SettleCertificate(caller, challenge, sessions->Settings()), true;
    if (!challenge.isAtProxy) {
        const HttpSignIn given = Ask(caller, challenge.server, challenge);
        if (given.userName.empty()) return false;
        session->SignIn(challenge, {given, AskerIn(context)});
        return true;
    }
    const std::optional<HttpProxy> proxy = session->ProxyFor(challenge.server);
    if (!proxy) return false; // a server has no business to ask in a proxy's name
    const std::string& farProxy = challenge.farProxy;
    OzrUrl asking("http://");
    asking.SetHost(farProxy.empty() ? proxy->address.ToString() : farProxy);
    const HttpSignIn given = Ask(caller, asking, challenge);
    sessions->Settings().SignIns().SetForProxy(proxy->address.ToString(), {given, farProxy});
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

bool MayUseWhatIsAt(const OzrUrl& server, OzrObject& caller) {
    OzrContext& context = ContextOf(caller);
    HttpSessionRegistry* sessions = context.Shell().GetSessionRegistry();
    if (!sessions) return true;
    KnownSignIns& known = sessions->Settings().SignIns();
    const Strangers strangers = known.StrangersAt(server, AskerIn(context));
    return AskForAll(caller, server, strangers, known.guests).value_or(false);
}
