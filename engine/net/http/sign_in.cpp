#include "engine/net/http/sign_in.h"

#include "engine/net/http/http_session_registry.h"
#include "engine/net/http/known_sign_ins.h"
#include "engine/net/http/shell_password.h"
#include "engine/vm/context/ozr_context.h"

namespace {

// Empty when the user cancels, or cannot be asked now. There is a name already when it was refused.
HttpSignIn Ask(OzrObject& caller, const OzrUrl& where, bool isAtProxy, const std::string& refusedUser) {
    OzrContext& context = ContextOf(caller);
    auto question = std::make_unique<ShellPasswd>(where);
    question->isAtProxy = isAtProxy;
    question->userName = refusedUser;
    question->wasRefused = !refusedUser.empty();
    HttpSignIn given;
    const ReplyHandler take = [&given](OzrObject&, ShellMessage& answer, OzrData&) {
        const auto& typed = static_cast<ShellPasswd&>(answer);
        if (typed.answer == ShellPasswd::SignedIn) given = {typed.userName, typed.password};
        return true;
    };
    if (!context.AskShell(caller, std::move(question), take)) context.Errors().Clear();
    return given;
}

} // namespace

bool SignInAt(OzrObject& caller, const OzrUrl& server, bool isAtProxy) {
    HttpSessionRegistry* sessions = ContextOf(caller).Shell().GetSessionRegistry();
    const std::shared_ptr<OzrHttpSession> session = sessions ? sessions->GetSession(server) : nullptr;
    if (!session) return false;
    if (!isAtProxy) {
        const HttpSignIn given = Ask(caller, server, false, session->RefusedUser());
        session->SignIn(given);
        return !given.userName.empty();
    }
    const std::optional<HttpProxy> proxy = session->ProxyFor(server);
    if (!proxy) return false; // a server has no business to ask in a proxy's name
    const OzrHttpSettings& settings = sessions->Settings();
    const HttpSignIn given = Ask(caller, OzrUrl("http://" + proxy->address.ToString()), true,
                                 settings.GetProxySignIn(*proxy).userName);
    settings.SignIns().SetForProxy(proxy->address, given);
    return !given.userName.empty();
}

bool DemandsBasicSignIn(const OzrHttpResponse& response) {
    return BasicRealm(response).has_value();
}
