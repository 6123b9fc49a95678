// The runtime's services, as methods of the root. On the script's thread.
#include "device/frame/input_panel.h"
#include "device/frame/main_frame.h"
#include "device/frame/power_notifier.h"
#include "device/root/device_settings.h"
#include "device/root/ozr_root_wnd.h"
#include "device/services/user_library.h"
#include "device/shell/device_shell.h"
#include "engine/classes/documents/table_of_texts.h"
#include "engine/classes/errors/func_errors.h"
#include "engine/core/value/ozr_date.h"
#include "engine/core/value/ozr_errors.h"
#include "engine/display/object/root_members.h"
#include "engine/net/loader/ozr_request_loader.h"
#include "engine/vm/context/start_url.h"
#include "platform/base/text/codepage.h"
#include "platform/ui/services/clipboard.h"
#include "platform/ui/services/front_window.h"

using namespace std::chrono_literals;

namespace {

OzrRequestLoader& LoaderOf(const OzrObject& object) {
    return *OzrRequestLoader::Of(ContextOf(object));
}

// Without a part of a character.
std::string CutTo(size_t bytes, std::string_view text) {
    size_t end = 0;
    while (end < text.size() && end + plat::CharLength(text, end) <= bytes)
        end += plat::CharLength(text, end);
    return std::string(text.substr(0, end));
}

// An address as somebody has written it, with the blanks around it.
std::string ReadAddress(std::string_view written) {
    const std::string text = NarrowFromText(TextFromNarrow(written).trimmed());
    return text.empty() || OzrUrl(text).GetScheme() != UrlScheme::None ? text : "http://" + text;
}

} // namespace

bool OzrRootWnd::CallMethod(int id, Arguments arguments, OzrData& result) {
    OzrContext& context = ContextOf(*this);
    switch (id) {
    case RootMethod::Login: return Login(arguments);
    case RootMethod::Logout: context.Shell().GetSessionRegistry()->ForgetSignIns(); return Leave({});
    case RootMethod::SetWareki: return SetWareki(arguments);
    case RootMethod::DeleteCache: return DeleteCache(arguments);
    case RootMethod::CacheSetup:
        return context.PostShellMessage(std::make_unique<ShellMessage>(ShellMessageKind::CacheSetup));
    case RootMethod::DecideValue: return DecideValue();
    case RootMethod::SetBookMark: return SetBookMark(arguments);
    case RootMethod::RemBookMark:
        return ToTexts(arguments) &&
               Saved(Shell().Settings().RemoveBookmark(arguments[0].GetText()) &&
                     Shell().Settings().RemoveBookmark(ReadAddress(arguments[0].Text())));
    case RootMethod::GetBookMark: return GetBookMark(result);
    case RootMethod::ShowMenu: return ShowMenu(arguments[0]);
    case RootMethod::CopyString: return CopyString(arguments[0]);
    case RootMethod::PasteString: return PasteString(result);
    case RootMethod::ShowSip: return ShowSip(arguments[0]);
    case RootMethod::Dial: return Dial(arguments[0], result);
    case RootMethod::GetPowerState: return GetPowerState(result);
    case RootMethod::SetUserSip: return SetUserSip(arguments);
    default: return OzrRootBase::CallMethod(id, arguments, result);
    }
}

// The script goes on with what follows from the value, and not only when its handler has ended.
bool OzrRootWnd::DecideValue() {
    OzrContext& context = ContextOf(*this);
    NodeRef<OzrObject> field;
    if (!context.CallInterface([&] { field = Shell().CommitFocusedInput(); })) return false;
    if (field) context.Bindings().NotifyChange(*field, PropertyId::Value);
    return true;
}

bool OzrRootWnd::ToTexts(Arguments arguments) const {
    return std::ranges::all_of(arguments, [this](OzrData& each) { return Context().ToString(each); });
}

// Server and path; a name and a password may follow, and are not used.
bool OzrRootWnd::Login(Arguments arguments) {
    if (!ToTexts(arguments)) return false;
    std::string text = arguments.empty() ? std::string() : ReadAddress(arguments[0].Text());
    if (text.empty()) return Leave({});
    OzrUrl url = OzrRequestLoader::ParseUrl(text);
    if (arguments.size() > 1 && !arguments[1].Text().empty()) {
        url.SetPath(arguments[1].GetText());
        text = url.ToString();
    }
    return LoaderOf(*this).sandbox.MayReach(OzrRequestLoader::ParseUrl(NormalStartUrl(text))) && Leave(text);
}

// The script goes no further: it waits here until the shell stops the machine.
bool OzrRootWnd::Leave(std::string url) {
    OzrContext& context = ContextOf(*this);
    auto request = std::make_unique<ShellOpenUrl>(std::move(url));
    const std::vector<ScriptOrigin> servers = LoaderOf(*this).sandbox.CurrentAsker().Servers();
    if (!servers.empty() && OzrUrl(request->url).GetScheme() == UrlScheme::File) {
        // Neither of two servers may have its file run as the other's application.
        if (servers.size() > 1) return context.Errors().SetError("OZR", OzrErrors::OtherServer), false;
        request->origin = servers[0].ToString();
    }
    request->remembers = request->origin.empty();
    request->endsApplication = true;
    if (!context.PostShellMessage(std::move(request))) return false;
    const OzrVm::Lending lending(*context.Vm());
    while (!context.Vm()->Stopping().WaitFor(1h)) continue;
    return true;
}

bool OzrRootWnd::SetWareki(Arguments arguments) {
    constexpr size_t longestName = 7, longestSymbol = 3;
    OzrContext& context = ContextOf(*this);
    if (!ToTexts(arguments.first(2)) || !context.ToDate(arguments[2]) || arguments[2].Number() < 1)
        return false;
    const OzrDateParts start = SplitDateSerial(arguments[2].Number());
    context.AddEra({.startYear = start.year,
                    .startMonth = start.month,
                    .startDay = start.day,
                    .name = CutTo(longestName, arguments[0].Text()),
                    .symbol = CutTo(longestSymbol, arguments[1].Text())});
    return true;
}

// Of the script's own server only.
bool OzrRootWnd::DeleteCache(Arguments arguments) {
    OzrRequestLoader& loader = LoaderOf(*this);
    const OzrUrl script = loader.CurrentUrl();
    if (!ToTexts(arguments)) return false;
    if (!script.IsHttp()) return true;
    OzrUrl url;
    if (!arguments.empty() && !loader.ResolveUrl(script, loader.ParseUrl(arguments[0].Text()), url))
        return false;
    loader.cache.Delete(script.GetHost(), script.GetPort(), url.GetPath());
    return true;
}

bool OzrRootWnd::Saved(bool isSaved) const {
    constexpr int cannotWriteSettings = 7;
    if (isSaved) return true;
    const std::string text = Shell().Texts().Narrow(Say::CannotWriteSettings);
    const auto error = NodeRef<OzrObject>::Adopt(
        Context().Objects().CreateExceptionObject("OZR", cannotWriteSettings, text));
    if (error) ContextOf(*this).Errors().SetException(*error);
    return false;
}

// The start form would open a file as a local script, so a server's script can mark none. What it marks is
// the whole address, from which no form leaves out anything that makes it another one.
bool OzrRootWnd::SetBookMark(Arguments arguments) {
    if (!ToTexts(arguments)) return false;
    const std::string written = arguments[0].GetText();
    if (written.empty() || written == "- nothing -") return true;
    const bool isOfServer = LoaderOf(*this).sandbox.CurrentOrigin().IsServer();
    const OzrUrl url = OzrRequestLoader::ParseUrl(isOfServer ? ReadAddress(written) : written);
    if (isOfServer && !(url.IsHttp() && url.HasCleanHost())) return true;
    const std::string text = url.IsHttp() ? url.ToString() : written;
    return Saved(Shell().Settings().AddBookmark(text, arguments.size() > 1 ? arguments[1].GetText() : ""));
}

bool OzrRootWnd::GetBookMark(OzrData& result) {
    TextRows rows;
    // Forms show the address of one without a title.
    for (const Bookmark& each : Shell().Settings().GetBookmarks())
        rows.push_back({each.url, each.NamesAnotherAddress() ? "" : each.title});
    return MakeTableOfTexts(Context(), "Record", {"url", "title"}, rows, result);
}

bool OzrRootWnd::ShowMenu(OzrData& bars) {
    if (!Context().ToInteger(bars) || bars.Integer() < 0 || bars.Integer() > Bar::All) return false;
    if (bars.Integer() == Shell().state.bars) return true;
    if (!ContextOf(*this).CallInterface([&] { Shell().ShowBars(bars.Integer()); })) return false;
    FollowView();
    return true;
}

bool OzrRootWnd::CopyString(OzrData& text) {
    return Context().ToString(text) &&
           ContextOf(*this).CallInterface([&] { plat::SetClipboardText(plat::FromNarrow(text.Text())); });
}

// A server's timer must not read what the user copies while he works with another program. Behind a box no
// window has the keys for a moment, but the program stays in front.
bool OzrRootWnd::PasteString(OzrData& result) {
    const bool isOfServer = LoaderOf(*this).sandbox.CurrentOrigin().IsServer();
    plat::Text text;
    const auto read = [&] {
        if (!isOfServer || plat::IsInFront()) text = plat::GetClipboardText().value_or(u"");
    };
    if (!ContextOf(*this).CallInterface(read)) return false;
    result.SetString(plat::ToNarrow(text));
    return true;
}

bool OzrRootWnd::ShowSip(OzrData& mode) {
    constexpr int lowest = 0x10000, highest = 0x21180000, word = ~0xFFFF;
    if (!Context().ToInteger(mode) || mode.Integer() < lowest || mode.Integer() > highest) return false;
    return ContextOf(*this).CallInterface([&] { Shell().Panel().SetSipMode(mode.Integer() & word); });
}

bool OzrRootWnd::SetUserSip(Arguments arguments) {
    constexpr int lowest = 0x10000, highest = 0xC0000;
    OzrContext& context = ContextOf(*this);
    if (!context.ToInteger(arguments[0]) || !context.ToString(arguments[1])) return false;
    const int value = arguments[0].Integer();
    if (value < lowest || value > highest || arguments[1].Text().empty())
        return context.Errors().SetError("Func", FuncErrors::WrongValue), false;
    std::shared_ptr<plat::Library> library = LoadUserLibrary(context, arguments[1].Text(), "PKG");
    if (!library) return false;
    const int error = Shell().Panel().AddExtension(value >> 16, std::move(library));
    if (error) context.Errors().SetError("PKG", error);
    return !error;
}

// The system brings up its links itself, so there is never anything to dial or to hang up.
bool OzrRootWnd::Dial(OzrData& what, OzrData& result) {
    constexpr int up = 1, down = 2, downAlt = 8;
    if (!Context().ToInteger(what)) return false;
    result.SetInteger(0);
    return what.Integer() == up || what.Integer() == down || what.Integer() == downAlt;
}

bool OzrRootWnd::GetPowerState(OzrData& result) {
    const PowerState power = PowerState::Read();
    return MakeRecordOfNumbers(Context(),
                               {{"ACPower", power.isOnMains},
                                {"BatteryLifeLevel", power.percent},
                                {"BatteryLifeTime", power.secondsLeft}},
                               result);
}
