#include "engine/classes/http/ozr_async_session_object.h"

#include "engine/classes/http/http_errors.h"
#include "engine/classes/http/ozr_web_request_object.h"
#include "engine/classes/http/ozr_web_response_object.h"
#include "engine/classes/member_rows.h"
#include "engine/net/http/http_session_registry.h"
#include "engine/net/loader/package_loader.h"

#include <algorithm>
#include <system_error>

namespace {

enum : int {
    CreateRequestMethod = 45,
    Post = 46,
    Get = 47,
    SessionEnd = 70,
    AbortMethod = 82,
    IsBusyMethod = 83
};

constexpr OzrPropertyEntry properties[] = {ReadOnly("sessions", PropertyId::Value, OzrDataType::Integer)};

constexpr OzrMethodEntry methods[] = {
    Changes("createRequest", CreateRequestMethod, "httpRequest", 2, "name, url"),
    Changes("post", Post, "void", {1, 2}, "name, url"),
    Changes("get", Get, "void", {1, 2}, "name, url"),
    Changes("abort", AbortMethod, "void", {0, 1}, "name"),
    Reads("isBusy", IsBusyMethod, "Boolean", {0, 1}, "name"),
};

constexpr OzrEventEntry events[] = {{.name = "SessionEnd", .code = SessionEnd, .handler = "OnSessionEnd"}};

bool Append(OzrObject& event, const char* className, const char* name, const OzrData& value) {
    const auto child =
        NodeRef<OzrObject>::Adopt(event.Context().Objects().CreateObjectByClassName(className, name));
    return child && child->SetProperty(PropertyId::Value, value, false) &&
           event.InsertBefore(*child, nullptr);
}

} // namespace

const OzrClassEntry httpAsyncSessionClass{
    .name = "httpAsyncSession",
    .flags = {.attachable = true},
    .baseClass = "Object",
    .factory = MakeObject<OzrAsyncSessionObject>,
    .number = 4,
    .properties = properties,
    .methods = methods,
    .events = events,
};

bool OzrAsyncSessionObject::ReadProperty(int id, OzrData& value) {
    const auto isOpen = [&](const auto& each) { return IsOpen(*each); };
    if (id == PropertyId::Value) value.SetInteger(int32_t(std::ranges::count_if(entries_, isOpen)));
    return true;
}

bool OzrAsyncSessionObject::CallMethod(int id, std::span<OzrData> arguments, OzrData& result) {
    if (id < CreateRequestMethod || Context().Classes().GetEdition() == Edition::Design)
        return OzrObject::CallMethod(id, arguments, result);
    std::erase_if(entries_, [](const auto& each) { return each->isOver.load(); });
    switch (id) {
    case CreateRequestMethod: return CreateRequest(arguments, result);
    case Post: return Send("POST", arguments);
    case Get: return Send("GET", arguments);
    case AbortMethod: return Abort(arguments);
    case IsBusyMethod: return IsBusy(arguments, result);
    default: return OzrObject::CallMethod(id, arguments, result);
    }
}

// Making requests.

bool OzrAsyncSessionObject::CheckName(const std::string& name) {
    if (name.empty()) return FailWith(*this, HttpError::EmptyName);
    const Time began = ContextOf(*this).Vm()->eventBegan; // who has sent one since may send the next
    const bool isTaken = std::ranges::any_of(entries_, [&](const auto& each) {
        return each->name == name && (each->session || each->sentAt < began) && IsOpen(*each);
    });
    return !isTaken || FailWith(*this, HttpError::NameInUse);
}

// Scripts that have not heard of an end by its event would send the same again. But no event comes before a
// script's own end, so one that sleeps or goes on asking waits for the answer, and hears of it.
bool OzrAsyncSessionObject::IsOpen(Entry& entry) {
    constexpr int mostAsks = 10'000;
    constexpr std::chrono::seconds longestAsking(1);
    if (entry.session || entry.isOver) return !entry.isOver;
    const OzrVm& vm = *ContextOf(*this).Vm();
    const Time now = std::chrono::steady_clock::now();
    if (entry.askedSince < vm.eventBegan) entry.askedSince = now, entry.asks = 0;
    const int most = now - entry.askedSince > longestAsking ? 2 : mostAsks; // 2: before and behind a box
    const bool goesOn = ++entry.asks > most;
    return !goesOn && vm.sleptUntil < std::max(entry.cameAt, vm.eventBegan);
}

std::shared_ptr<OzrAsyncSessionObject::Entry> OzrAsyncSessionObject::OwnerOf(const OzrHttpRequest& request) {
    const auto found = std::ranges::find_if(
        entries_, [&](const auto& each) { return each->session && each->session->Owns(request); });
    return found == entries_.end() ? nullptr : *found;
}

std::unique_ptr<OzrHttpRequest> OzrAsyncSessionObject::NewRequest(const std::string& name,
                                                                  const OzrData& url) {
    OzrContext& context = ContextOf(*this);
    OzrRequestLoader* loader = OzrRequestLoader::Of(context);
    HttpSessionRegistry* registry = context.Shell().GetSessionRegistry();
    OzrUrl resolved;
    const bool isResolved = loader && registry &&
                            loader->ResolveUrl(loader->CurrentUrl(), loader->ParseUrl(url.Text()), resolved);
    std::shared_ptr<OzrHttpSession> session = isResolved ? registry->CloneSessionFor(resolved) : nullptr;
    if (!session) return FailWith(*this, HttpError::CannotConnect), nullptr;
    if (!loader->sandbox.MayReach(resolved)) return nullptr;
    std::unique_ptr<OzrHttpRequest> request = session->CreateRequest();
    request->url = resolved;
    entries_.push_back(std::make_shared<Entry>());
    entries_.back()->name = name;
    entries_.back()->session = std::move(session);
    return request;
}

bool OzrAsyncSessionObject::CreateRequest(std::span<OzrData> arguments, OzrData& result) {
    result.SetNull();
    if (!Context().ToString(arguments[0]) || !Context().ToString(arguments[1])) return false;
    const std::string name(arguments[0].Text());
    if (!CheckName(name)) return false;
    std::unique_ptr<OzrHttpRequest> request = NewRequest(name, arguments[1]);
    if (!request) return false;
    result.SetReference(OzrWebRequestObject::Make(Context(), std::move(request), arguments[1]).get());
    return true;
}

bool OzrAsyncSessionObject::Send(const char* method, std::span<OzrData> arguments) {
    if (arguments.size() == 1) return SendObject(method, arguments[0]);
    if (ObjectBehind<OzrWebRequestObject>(arguments[0])) return false;
    if (!Context().ToString(arguments[0]) || !Context().ToString(arguments[1])) return false;
    const std::string name(arguments[0].Text());
    if (!CheckName(name)) return false;
    std::unique_ptr<OzrHttpRequest> request = NewRequest(name, arguments[1]);
    return request && Start(method, std::move(request));
}

bool OzrAsyncSessionObject::SendObject(const char* method, OzrData& argument) {
    if (!Context().ResolveReference(argument) || argument.IsNull())
        return FailWith(*this, HttpError::NoObject);
    if (!argument.IsReference(ReferenceKind::Object)) return false;
    if (!argument.Node()) return FailWith(*this, HttpError::NoObject);
    auto* object = ObjectBehind<OzrWebRequestObject>(argument);
    if (!object) return false;
    if (!object->request || !OwnerOf(*object->request)) return FailWith(*this, HttpError::WrongRequest);
    object->request->patience = std::chrono::seconds(object->TimeLimit());
    return Start(method, std::move(object->request));
}

// The request's thread touches nothing of the script's: it hands its answer to the machine's thread.
bool OzrAsyncSessionObject::Start(const char* method, std::unique_ptr<OzrHttpRequest> request) {
    const std::shared_ptr<Entry> entry = OwnerOf(*request);
    OzrContext& context = ContextOf(*this);
    request->asker = OzrRequestLoader::Of(context)->sandbox.CurrentAsker();
    request->isInBackground = true;
    const auto finish = [&context, identity = Identity(), entry] {
        if (const NodeRef<> object = context.Objects().FindByIdentity(identity))
            static_cast<OzrAsyncSessionObject&>(*object).Finish(entry);
    };
    const auto takeOver = [&context, entry, finish](HttpAnswer answer) {
        entry->answer = std::move(answer);
        entry->cameAt = std::chrono::steady_clock::now();
        if (!context.Vm()->RunAtStatementEnd(finish)) entry->isOver = true;
    };
    try {
        OzrPackageLoader::Of(context)->background.Start(
            {entry->session, method, std::move(request), takeOver});
    } catch (const std::system_error&) {
        return FailWith(*this, HttpError::NoThread);
    }
    entry->sentAt = std::chrono::steady_clock::now();
    return true;
}

// Their ends.

void OzrAsyncSessionObject::Finish(const std::shared_ptr<Entry>& entry) {
    if (std::erase(entries_, entry) == 0) return; // the object was destroyed meanwhile
    OzrContext& context = ContextOf(*this);
    HttpAnswer& answer = entry->answer;
    std::string message;
    if (!answer)
        message = entry->isAborted ? context.Messages().Format("HTTP", static_cast<int>(HttpError::Aborted))
                                   : OzrRequestLoader::Of(context)->ErrorText(answer.error, answer.reason);
    const int status = answer ? answer->status : 0;
    auto event = NodeRef<OzrObject>::Adopt(context.NewEvent(*this, SessionEnd));
    const NodeRef<OzrObject> response =
        OzrWebResponseObject::Make(context, std::move(answer.response), "response");
    const bool isWhole = event && response && event->InsertBefore(*response, nullptr) &&
                         Append(*event, "String", "id", OzrData::OfText(entry->name)) &&
                         Append(*event, "Number", "status", OzrData::OfInteger(status)) &&
                         Append(*event, "String", "message", OzrData::OfText(message));
    if (!isWhole) return;
    entry->session = nullptr;
    entries_.push_back(entry);
    static_cast<OzrEventObject&>(*event).completion = [entry](auto&, auto&, auto) { entry->isOver = true; };
    context.PostEvent(*event.Detach());
}

bool OzrAsyncSessionObject::Abort(std::span<OzrData> arguments) {
    if (!arguments.empty() && !Context().ToString(arguments[0])) return false;
    bool isKnown = arguments.empty();
    for (const auto& each : entries_) {
        if (!arguments.empty() && each->name != arguments[0].Text()) continue;
        isKnown = true;
        if (!each->session) continue; // it has ended
        each->isAborted = !each->session->IsConnected();
        each->session->Cancel();
    }
    return isKnown || FailWith(*this, HttpError::UnknownName);
}

bool OzrAsyncSessionObject::IsBusy(std::span<OzrData> arguments, OzrData& result) {
    if (!arguments.empty() && !Context().ToString(arguments[0])) return false;
    bool isBusy = false;
    for (const auto& each : entries_)
        if (each->sentAt != Time() && (arguments.empty() || each->name == arguments[0].Text()))
            isBusy |= IsOpen(*each) || each->asks == 1; // it may have slept for something else
    result.SetInteger(isBusy);
    return true;
}

void OzrAsyncSessionObject::CancelAll() {
    for (const auto& each : entries_)
        if (each->session) each->session->Cancel();
    entries_.clear();
}

bool OzrAsyncSessionObject::Destroy() {
    CancelAll();
    return OzrObject::Destroy();
}
