#include "engine/net/http/sign_in.h"

#include "engine/net/http/http_session_registry.h"
#include "engine/net/http/shell_password.h"
#include "engine/text/ignore_case.h"
#include "engine/vm/context/ozr_context.h"

namespace {

// Empty when the user cancels, or cannot be asked now.
HttpSignIn Ask(OzrObject& caller, const OzrUrl& where, bool isAtProxy) {
    OzrContext& context = ContextOf(caller);
    auto question = std::make_unique<ShellPasswd>(where);
    question->isAtProxy = isAtProxy;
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
        const HttpSignIn given = Ask(caller, server, false);
        session->SetCredentials(given.userName, given.password);
        return !given.userName.empty();
    }
    const std::optional<HttpProxy> proxy = session->ProxyFor(server);
    if (!proxy) return false; // a server has no business to ask in a proxy's name
    const HttpSignIn given = Ask(caller, OzrUrl("http://" + proxy->address.ToString()), true);
    sessions->Settings().SetProxySignIn(proxy->address, given);
    return !given.userName.empty();
}

bool DemandsBasicSignIn(const OzrHttpResponse& response) {
    if (response.status != 401 && response.status != 407) return false;
    const char* name = response.status == 401 ? "WWW-Authenticate" : "Proxy-Authenticate";
    return std::ranges::any_of(response.headers.All(), [&](const OzrUrlParam& header) {
        if (!DualStringEqualsIgnoreCase(header.name, name)) return false;
        const std::string schemes = LowerCase(header.value.GetMultiByte());
        return schemes.starts_with("basic") || schemes.find(", basic") != std::string::npos;
    });
}
