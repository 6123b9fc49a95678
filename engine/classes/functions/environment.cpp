#include "engine/classes/functions/environment.h"

#include "engine/classes/functions/date_functions.h"
#include "engine/classes/runtime/runtime_object.h"
#include "engine/net/loader/ozr_request_loader.h"
#include "platform/base/system/clock.h"

namespace Environment {

// Where nobody listens, not even a value that has no text is a failure.
bool Print(GlobalCall& call) {
    if (!call.context.HasDebugger() && !call.context.printOutput) return true;
    std::string line;
    for (OzrData& value : call.arguments) {
        if (!call.context.ResolveValue(value)) return false;
        if (&value != call.arguments.data()) line += ' ';
        line += value.GetText();
    }
    call.context.Print(line);
    return true;
}

// Ends early when the machine stops, which is no failure of the script.
bool Sleep(GlobalCall& call) {
    constexpr double longest = 86400.0 * 365;
    OzrData& seconds = call.arguments[0];
    if (!call.context.ToNumber(seconds)) return false;
    if (!(seconds.Number() >= 0)) return call.Fail(FuncErrors::WrongValue);
    const std::chrono::milliseconds time(static_cast<int64_t>(std::min(seconds.Number(), longest) * 1000));
    OzrVm& vm = *call.context.Vm();
    {
        const OzrVm::Lending lending(vm);
        if (vm.Stopping().WaitFor(time)) return false;
    }
    vm.sleptUntil = std::chrono::steady_clock::now();
    return true;
}

bool TickCount(GlobalCall& call) {
    return StoreResult(call, static_cast<int>(plat::TickCount()));
}

bool CountObjects(GlobalCall& call) {
    const OzrClassDescriptor* wanted = nullptr;
    if (!call.arguments.empty()) {
        if (!call.context.ToString(call.arguments[0])) return false;
        wanted = call.context.Classes().FindClass(call.arguments[0].Text());
        if (!wanted) return call.result.SetUndefined(), true;
    }
    call.context.Machine().DropSpareObjects();
    return StoreResult(call, static_cast<int>(call.context.Objects().CountObjects(wanted)));
}

bool CollectGarbage(GlobalCall& call) {
    return StoreResult(call, static_cast<int>(call.context.Objects().CollectGarbage(0, true)));
}

bool SetPalette(GlobalCall& call) {
    for (OzrData& value : call.arguments)
        if (!call.context.ToInteger(value)) return false;
    const auto value = [&](size_t at) { return call.arguments[at].Integer(); };
    return call.context.Objects().NotifyRoot(value(0), value(1), value(2), value(3));
}

// Goes by the method's number: scripts for old targets do not see it by its name.
bool OpenLink(GlobalCall& call) {
    if (!call.context.ToString(call.arguments[0])) return false;
    static const NameKey runtime("Runtime");
    const auto opener =
        NodeRef<OzrObject>::Adopt(call.context.Objects().CreateObjectByClassName(runtime, {}));
    return opener && opener->CallMethod(OzrRuntimeObject::ShellLink, call.arguments, call.result);
}

// When the newest thing that the cache has of a server was changed there.
bool CacheDate(GlobalCall& call) {
    OzrRequestLoader* loader = OzrRequestLoader::Of(call.context);
    if (call.arguments.empty() || !loader) return StoreResult(call, UniversalDateNow());
    OzrUrl url;
    if (!call.context.ToString(call.arguments[0]) ||
        !loader->ResolveUrl(loader->CurrentUrl(), loader->ParseUrl(call.arguments[0].Text()), url))
        return false;
    const int64_t time = loader->cache.NewestTime(url).value_or(plat::UnixTime());
    const plat::CalendarTime parts = time == 0 ? plat::ToUtcTime(0) : plat::ToLocalTime(time);
    call.result.SetDate(parts.year, parts.month, parts.day, parts.hour, parts.minute, parts.second);
    return true;
}

namespace {

// False without an error when there is nobody to hand the call to: the machine then names the function.
bool HandOn(GlobalCall& call, OzrObject* target, const OzrMethodEntry* method) {
    return target && method && target->CallMethod(method->id, call.arguments, call.result);
}

bool HandToRoot(GlobalCall& call, const NameKey& method) {
    OzrObject* root = call.context.Root();
    return HandOn(call, root, root ? root->Class().FindMethod(method) : nullptr);
}

bool HandToSessions(GlobalCall& call, const NameKey& method) {
    static const NameKey sessionClass("httpSession");
    OzrObject* sessions = call.context.Objects().FindChildObject(*call.context.Global(), sessionClass);
    return HandOn(call, sessions, sessions ? sessions->Class().FindStaticMethod(method) : nullptr);
}

} // namespace

bool DeleteCache(GlobalCall& call) {
    return HandToRoot(call, "DeleteCache");
}
bool SetBookmark(GlobalCall& call) {
    return HandToRoot(call, "SetBookmark");
}
bool RemoveBookmark(GlobalCall& call) {
    return HandToRoot(call, "RemBookmark");
}
bool GetBookmarks(GlobalCall& call) {
    return HandToRoot(call, "GetBookmark");
}
bool GetHttpSession(GlobalCall& call) {
    return HandToSessions(call, "GetSession");
}
bool FindHttpSession(GlobalCall& call) {
    return HandToSessions(call, "FindSession");
}

} // namespace Environment
