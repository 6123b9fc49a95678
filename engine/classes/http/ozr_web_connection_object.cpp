#include "engine/classes/http/ozr_web_connection_object.h"

#include "engine/classes/documents/document_sources.h"
#include "engine/classes/documents/table_of_texts.h"
#include "engine/classes/errors/ext_errors.h"
#include "engine/classes/http/http_errors.h"
#include "engine/classes/http/http_log.h"
#include "engine/classes/http/ozr_web_response_object.h"
#include "engine/classes/member_rows.h"
#include "engine/core/value/ozr_errors.h"
#include "engine/net/http/http_session_registry.h"
#include "engine/net/http/sign_in.h"
#include "engine/net/sockets/network_wait.h"

namespace {

enum : int {
    CreateRequestMethod = 45,
    Post = 46,
    Get = 47,
    GetCookieMethod = 53,
    GetSessionMethod = 55,
    FindSessionMethod = 56,
    IsLoginSession = 58,
    ToAbsolute = 59,
    Put = 80,
    Delete = 81,
    Protocol = 72,
    LastUrl = 73,
    Proxy = 74,
    PreventMultipleEncoding = 76,
};

constexpr OzrPropertyEntry properties[] = {
    ReadOnly("server", PropertyId::Value, OzrDataType::String),
    ReadOnly("protocol", Protocol, OzrDataType::String),
    ReadOnly("lastURL", LastUrl, OzrDataType::String),
    ReadOnly("proxy", Proxy, OzrDataType::String),
    {.name = "preventMultipleURLEncoding",
     .id = PreventMultipleEncoding,
     .type = OzrDataType::Boolean,
     .constants = offOn},
};

// Of two forms with one name, the older one serves some targets only.
constexpr OzrMethodEntry Newer(OzrMethodEntry method) {
    method.api = {.low = 0x82200451};
    return method;
}
constexpr OzrMethodEntry Older(OzrMethodEntry method) {
    method.api = {.low = 0x81000200, .high = 0x82200451};
    method.isOverload = true;
    return method;
}

constexpr OzrMethodEntry methods[] = {
    Changes("createRequest", CreateRequestMethod, "httpRequest", {1, 2}, "url"),
    Changes("post", Post, "httpResponse", 1, "request"),
    Changes("get", Get, "httpResponse", 1, "request"),
    Reads("getCookie", GetCookieMethod, "String", {0, 1}, "name"),
    Reads("isLoginSession", IsLoginSession, "boolean", {0, 1}),
    Newer(Reads("put", Put, "integer", {1, 2}, "url, data")),
    Older(Reads("put", Put, "integer", 2, "url, data")),
    Reads("dele", Delete, "integer", 1, "url"),
};

constexpr OzrMethodEntry staticMethods[] = {
    Reads("getSession", GetSessionMethod, "httpSession"),
    Reads("findSession", FindSessionMethod, "httpSession", 1, "url"),
    Reads("toAbsoluteURL", ToAbsolute, "String", {1, 2}, "url, base"),
};

bool HasNoSessions(const OzrUrl& url) {
    return url.GetScheme() == UrlScheme::Ftp || url.GetScheme() == UrlScheme::Plugin;
}

// An address without a port counts as one on port 80.
std::string ServerText(const OzrUrl& url) {
    const bool hidesPort = url.GetScheme() == UrlScheme::Https && url.GetPortOrDefault() == 443;
    return hidesPort ? url.GetHost() + ":443" : url.GetHostPort();
}

} // namespace

const OzrClassEntry httpSessionClass{
    .name = "httpSession",
    .flags = {.attachable = true},
    .baseClass = "Object",
    .factory = MakeObject<OzrWebConnectionObject>,
    .number = 0,
    .properties = properties,
    .methods = methods,
    .staticMethods = staticMethods,
};

bool OzrWebConnectionObject::ReadProperty(int id, OzrData& value) {
    if (id == PreventMultipleEncoding) return true;
    std::string text;
    if (session_) {
        const OzrUrl& server = session_->GetBaseUrl();
        const OzrUrl& last = session_->GetLastUrl();
        if (id == PropertyId::Value && last.GetScheme() != UrlScheme::File) text = ServerText(server);
        if (id == Protocol) text = UrlSchemeName(server.GetScheme());
        if (id == LastUrl && last.GetScheme() != UrlScheme::None) text = last.ToString();
        if (const auto proxy = id == Proxy ? session_->ProxyFor(server) : std::nullopt)
            text = proxy->address.host + ':' + std::to_string(proxy->address.port);
    }
    value.SetString(text);
    return true;
}

bool OzrWebConnectionObject::CallMethod(int id, std::span<OzrData> arguments, OzrData& result) {
    if (id < CreateRequestMethod || Context().Classes().GetEdition() == Edition::Design || !Loader())
        return OzrObject::CallMethod(id, arguments, result);
    switch (id) {
    case CreateRequestMethod: return CreateRequest(arguments, result);
    case Post: return Send("POST", arguments[0], result);
    case Get: return Send("GET", arguments[0], result);
    case Put:
    case Delete: return Change(id == Put, arguments, result);
    case GetCookieMethod: return GetCookie(arguments, result);
    case IsLoginSession: result.SetInteger(session_ && !session_->GetUserName().empty()); return true;
    case GetSessionMethod: return GetSession(result);
    case FindSessionMethod: return FindSession(arguments[0], result);
    case ToAbsolute: return ToAbsoluteUrl(arguments, result);
    default: break;
    }
    const auto answer = ContextOf(*this).Shell().CallHostMethod(*this, id, arguments, result);
    return answer ? *answer : OzrObject::CallMethod(id, arguments, result);
}

// Requests.

std::optional<OzrUrl> OzrWebConnectionObject::ResolveOnServer(const OzrData& text) {
    OzrRequestLoader& loader = *Loader();
    OzrUrl url;
    if (!loader.ResolveUrl(session_->GetBaseUrl(), loader.ParseUrl(text.Text()), url)) return {};
    if (!url.IsSameServer(session_->GetBaseUrl()))
        return FailWith(*this, HttpError::OtherServer), std::nullopt;
    return loader.sandbox.MayReach(url) ? std::optional(url) : std::nullopt;
}

std::unique_ptr<OzrHttpRequest> OzrWebConnectionObject::NewRequest(const OzrData& url) {
    const std::optional<OzrUrl> resolved = ResolveOnServer(url);
    if (!resolved) return nullptr;
    std::unique_ptr<OzrHttpRequest> request = session_->CreateRequest();
    request->url = *resolved;
    return request;
}

bool OzrWebConnectionObject::CreateRequest(std::span<OzrData> arguments, OzrData& result) {
    result.SetNull();
    if (!session_) return FailWith(*this, HttpError::NoSessionForRequest);
    if (!Context().ToString(arguments[0])) return false;
    std::unique_ptr<OzrHttpRequest> request = NewRequest(arguments[0]);
    if (!request) return false;
    result.SetReference(OzrWebRequestObject::Make(Context(), std::move(request), arguments[0]).get());
    return true;
}

bool OzrWebConnectionObject::Send(const char* method, OzrData& argument, OzrData& result) {
    result.SetNull();
    if (!session_) return FailWith(*this, HttpError::NoSessionToSend);
    if (!Context().ResolveReference(argument) || argument.IsNull())
        return FailWith(*this, HttpError::NoObject);
    if (argument.IsReference(ReferenceKind::Object)) {
        if (!argument.Node()) return FailWith(*this, HttpError::NoObject);
        auto* object = ObjectBehind<OzrWebRequestObject>(argument);
        if (!object || !object->request || !session_->Owns(*object->request))
            return FailWith(*this, HttpError::WrongRequest);
        return SendRequest(method, *object->request, object->TimeLimit(), result);
    }
    if (!Context().ToString(argument)) return false;
    if (HasNoSessions(session_->GetBaseUrl())) return FailWith(*this, HttpError::OtherServer);
    const std::unique_ptr<OzrHttpRequest> request = NewRequest(argument);
    return request && SendRequest(method, *request, 0, result);
}

bool OzrWebConnectionObject::SendRequest(const char* method, OzrHttpRequest& request, int timeLimit,
                                         OzrData& result) {
    std::unique_ptr<OzrHttpResponse> response;
    if (method == std::string_view("GET")) response = AnswerFromArchive(request);
    if (!response) response = SendSignedIn(method, request, timeLimit);
    if (response) result.SetReference(OzrWebResponseObject::Make(Context(), std::move(response)).get());
    return !result.IsNull();
}

// With a request object the result is the response, with a URL its status.
bool OzrWebConnectionObject::Change(bool puts, std::span<OzrData> arguments, OzrData& result) {
    result.SetNull();
    if (!session_) return FailWith(*this, HttpError::NoSessionToSend);
    OzrData& target = arguments[0];
    if (!Context().ResolveReference(target) || target.IsNull() ||
        (target.IsReference(ReferenceKind::Object) && !target.Node()))
        return FailWith(*this, HttpError::NoObject);
    const char* method = puts ? "PUT" : "DELETE";
    if (auto* object = ObjectBehind<OzrWebRequestObject>(target)) {
        if (!object->request || !session_->Owns(*object->request))
            return FailWith(*this, HttpError::WrongRequest);
        if (puts && !TakeBody(arguments.subspan(1), *object->request)) return false;
        return SendRequest(method, *object->request, object->TimeLimit(), result);
    }
    const std::unique_ptr<OzrHttpRequest> request = Context().ToString(target) ? NewRequest(target) : nullptr;
    if (!request || (puts && !TakeBody(arguments.subspan(1), *request))) return false;
    const std::unique_ptr<OzrHttpResponse> response = SendSignedIn(method, *request, 0);
    if (response) result.SetInteger(response->status);
    return response != nullptr;
}

// A text, or all that an object has to read.
bool OzrWebConnectionObject::TakeBody(std::span<OzrData> arguments, OzrHttpRequest& request) {
    IOzrErrors& errors = Context().Errors();
    if (arguments.empty()) return errors.SetError("OZR", OzrErrors::TooFewArguments, {"put"}), false;
    OzrData& data = arguments[0];
    if (!Context().ResolveReference(data)) return false;
    if (!data.IsReference(ReferenceKind::Object)) {
        if (!Context().ToString(data)) return false;
        request.SetBody(std::string(data.Text()));
        return true;
    }
    DocumentStream source(Context(), data);
    if (!source) return errors.SetError("EXT", ExtErrors::InvalidReference, {"HTTP: Put"}), false;
    const OzrMethodEntry* read = source.FindMethod("Read", 0);
    if (!read)
        return errors.SetError("EXT", ExtErrors::CannotBeRead, {source.Name(), source.ClassName()}), false;
    std::optional<std::string> text;
    if (!source.Read(*read, text)) return false;
    request.SetBody(text.value_or(""));
    return true;
}

// Null with an error pending.
std::unique_ptr<OzrHttpResponse>
OzrWebConnectionObject::SendSignedIn(const char* method, OzrHttpRequest& request, int timeLimit) {
    HttpAnswer answer;
    ::SendSignedIn(this, UnnamedScheme::IsFinal, [&] {
        answer = Exchange(method, request, timeLimit);
        return answer.challenge;
    });
    if (!answer)
        FailWith(*this, HttpError::RequestFailed, {Loader()->ErrorText(answer.error, answer.reason)});
    return std::move(answer.response);
}

// Members of mounted archives need no network.
std::unique_ptr<OzrHttpResponse> OzrWebConnectionObject::AnswerFromArchive(const OzrHttpRequest& request) {
    const std::unique_ptr<IOzrResponse> member = Loader()->FindInArchives(request.url);
    if (!member || member->GetStatusCode() != 200) return nullptr;
    auto response = std::make_unique<OzrHttpResponse>();
    response->url = request.url;
    response->ParseStatusLine("OK");
    response->status = 200;
    response->SetBody(member->DetachBody());
    return response;
}

HttpAnswer OzrWebConnectionObject::Exchange(const char* method, OzrHttpRequest& request, int timeLimit) {
    static const NameKey hostTimeout("HttpTimeout");
    OzrContext& context = ContextOf(*this);
    const HttpLog log(context);
    log.Request(request, method);
    OzrData usualLimit;
    request.patience = std::chrono::seconds(timeLimit);
    request.asker = Loader()->sandbox.CurrentAsker();
    if (timeLimit != 0) {
        const OzrPropertyEntry* property = context.Root()->Class().FindProperty(hostTimeout);
        if (property) context.Root()->GetProperty(property->id, usualLimit);
        context.Shell().OnRequestState(timeLimit);
    }
    HttpAnswer answer;
    {
        const NetworkWait wait(context);
        answer = session_->Send(method, request, &context.Vm()->Stopping());
    }
    if (timeLimit != 0) context.Shell().OnRequestState(usualLimit.ToInteger());
    if (answer)
        log.Response(*answer.response);
    else
        log.Failure(answer.error, Loader()->ErrorText(answer.error, answer.reason));
    return answer;
}

bool OzrWebConnectionObject::GetCookie(std::span<OzrData> arguments, OzrData& result) {
    if (!session_) return FailWith(*this, HttpError::NoSession);
    const std::vector<HttpCookie>& cookies = session_->CookiesFor(Loader()->sandbox.CurrentAsker()).All();
    if (arguments.empty()) {
        TextRows rows;
        for (const HttpCookie& each : cookies) rows.push_back({each.name, each.value});
        return MakeTableOfTexts(Context(), "Record", {"cookieId", "cookieValue"}, rows, result);
    }
    if (!Context().ToString(arguments[0])) return false;
    const auto cookie = std::find_if(cookies.begin(), cookies.end(), [&](const HttpCookie& each) {
        return each.name == arguments[0].Text();
    });
    result.SetString(cookie == cookies.end() ? std::string() : UrlDecode(cookie->value).GetMultiByte());
    return true;
}

// The class's own methods.

bool OzrWebConnectionObject::MakeSession(std::shared_ptr<OzrHttpSession> session, OzrData& result) {
    result.SetNull();
    if (!session) return true;
    const auto made =
        NodeRef<OzrObject>::Adopt(Context().Objects().CreateObjectByClassName("httpSession", {}));
    if (!made) return false;
    static_cast<OzrWebConnectionObject&>(*made).session_ = std::move(session);
    result.SetReference(made.get());
    return true;
}

// Its relative URLs count from the running script.
bool OzrWebConnectionObject::GetSession(OzrData& result) {
    const OzrUrl url = Loader()->CurrentUrl();
    HttpSessionRegistry* registry = ContextOf(*this).Shell().GetSessionRegistry();
    const std::shared_ptr<OzrHttpSession> session = registry ? registry->GetSession(url) : nullptr;
    if (session && session->GetBaseUrl().IsSameServer(url)) session->SetBaseUrl(url);
    return MakeSession(session, result);
}

bool OzrWebConnectionObject::ResolveIfRelative(OzrUrl& url, const OzrUrl& base) {
    if (HasNoSessions(url)) return FailWith(*this, HttpError::WrongUrl);
    return !url.IsRelative() || Loader()->ResolveUrl(base, url, url);
}

bool OzrWebConnectionObject::FindSession(OzrData& argument, OzrData& result) {
    if (!Context().ToString(argument)) return false;
    OzrRequestLoader& loader = *Loader();
    OzrUrl url = loader.ParseUrl(argument.Text());
    if (!ResolveIfRelative(url, loader.CurrentUrl()) || !loader.sandbox.MayReach(url)) return false;
    HttpSessionRegistry* registry = ContextOf(*this).Shell().GetSessionRegistry();
    return MakeSession(registry ? registry->GetSession(url) : nullptr, result);
}

bool OzrWebConnectionObject::ToAbsoluteUrl(std::span<OzrData> arguments, OzrData& result) {
    for (OzrData& each : arguments)
        if (!Context().ToString(each)) return false;
    OzrRequestLoader& loader = *Loader();
    OzrUrl url = loader.ParseUrl(arguments[0].Text());
    const OzrUrl base = arguments.size() > 1 ? loader.ParseUrl(arguments[1].Text()) : loader.CurrentUrl();
    if (!ResolveIfRelative(url, base)) return false;
    result.SetString(url.ToString());
    return true;
}
