#include "device/services/device_runtime_object.h"

#include "device/services/desktop_opener.h"
#include "device/services/device_uuid.h"
#include "device/services/user_library.h"
#include "engine/classes/errors/func_errors.h"
#include "engine/classes/errors/rtm_errors.h"
#include "engine/net/loader/ozr_request_loader.h"
#include "engine/text/ignore_case.h"
#include "platform/base/files/file_names.h"
#include "platform/base/text/codepage.h"

#include <filesystem>

using namespace std::chrono_literals;

namespace {

// The desktop has one program for a document, and no way to tell it to print, for instance.
bool OnlyOpens(std::string_view verb) {
    return std::ranges::any_of(std::array{"", "open", "edit", "explore"},
                               [verb](const char* each) { return EqualsIgnoreCase(verb, each); });
}

// Browsers read UTF-8. All else stays as it was written: a parsed URL has lost its "#" and its "+".
std::string WebAddress(std::string_view text, OzrRequestLoader& loader) {
    std::string written;
    for (const char c : plat::Utf8FromNarrow(text))
        written += c > ' ' && c < 127 ? std::string(1, c) : UrlEncode(std::string(1, c));
    if (loader.ParseUrl(text).IsHttp()) return written;
    OzrUrl page;
    loader.ResolveUrl(loader.CurrentUrl(), loader.ParseUrl(text.substr(0, text.find_first_of("?#"))), page);
    page.SetHasUtf8Path(true);
    return page.ToEncodedString() + written.substr(std::min(written.find_first_of("?#"), written.size()));
}

} // namespace

bool DeviceRuntimeObject::Initialize(std::span<OzrData> arguments) {
    if (!OzrRuntimeObject::Initialize(arguments)) return false;
    if (arguments.empty() || HasFileSystem()) return true;
    library_ = LoadUserLibrary(ContextOf(*this), arguments[0].Text(), "RTM");
    return library_ != nullptr;
}

bool DeviceRuntimeObject::CallMethod(int id, std::span<OzrData> arguments, OzrData& result) {
    switch (id) {
    case ShellOpen: return ShellExecuteChecked("open", arguments, result);
    case ShellExplore: return ShellExecuteChecked("explore", arguments, result);
    case ShellEdit: return ShellExecuteChecked("edit", arguments, result);
    case ShellLink: return Link(arguments[0], result);
    case CallDll: return CallUserLibrary(ContextOf(*this), library_.get(), arguments, result);
    case GetUuid:
    case DeleteUuid: return UseUuid(id == DeleteUuid, arguments, result);
    default: return OzrRuntimeObject::CallMethod(id, arguments, result);
    }
}

// The mode is only checked: the desktop decides how the window shows.
bool DeviceRuntimeObject::ShellExecuteChecked(const char* verb, std::span<OzrData> arguments,
                                              OzrData& result) {
    OzrData itsVerb = arguments.size() > 2 ? arguments[2] : OzrData::OfText(verb);
    if (!Context().ToString(itsVerb) || !Context().ToString(arguments[0]) ||
        (arguments.size() > 1 && !Context().ToInteger(arguments[1])))
        return false;
    const std::string_view written = arguments[0].Text();
    const std::optional<std::string> path = MapPath(written);
    std::error_code error;
    if (!path || !std::filesystem::exists(*path, error))
        return Context().Errors().IsClear() && Fail(RtmErrors::FileNotFound, {written});
    if (itsVerb.Text() == "explore" && !std::filesystem::is_directory(*path, error))
        return Fail(RtmErrors::NoFolder, {written});
    if (IsProgramFile(*path)) return Fail(RtmErrors::IsProgram, {written});
    result.AssignBool(OnlyOpens(itsVerb.Text()) && OpenWithDesktop(*path));
    return true;
}

bool DeviceRuntimeObject::Link(OzrData& argument, OzrData& result) {
    if (!Context().ToString(argument)) return false;
    const std::string_view text = argument.Text();
    if (EqualsIgnoreCaseN(text, "mailto:", 7))
        return result.AssignBool(OpenDeviceLink(plat::Utf8FromNarrow(text))), true;
    OzrRequestLoader& loader = *OzrRequestLoader::Of(ContextOf(*this));
    OzrUrl url;
    if (!loader.ResolveUrl(loader.CurrentUrl(), loader.ParseUrl(text), url)) return false;
    if (url.IsHttp()) return result.AssignBool(OpenDeviceLink(WebAddress(text, loader))), true;
    if (url.GetScheme() != UrlScheme::File)
        return Context().Errors().SetError("Func", FuncErrors::WrongUrl), false;
    const std::string file = plat::DiskName(url.GetLocalPath());
    if (!loader.sandbox.MayReach(url)) return false;
    if (IsProgramFile(file)) return Context().Errors().SetError("Func", FuncErrors::IsProgram, {text}), false;
    result.AssignBool(OpenWithDesktop(file));
    return true;
}

bool DeviceRuntimeObject::UseUuid(bool deletes, std::span<OzrData> arguments, OzrData& result) {
    OzrContext& context = ContextOf(*this);
    for (OzrData& argument : arguments)
        if (!context.ToString(argument)) return false;
    const DeviceUuid uuid(arguments[0].Text(), arguments.size() > 1 ? arguments[1].Text() : "",
                          OzrRequestLoader::Of(context)->sandbox.CurrentOrigin());
    std::string text;
    bool wasThere = false;
    const DeviceUuid::Error error = deletes ? uuid.Delete(wasThere) : uuid.Get(text);
    if (error == DeviceUuid::WrongKey) { // guessing is to be slow
        const OzrVm::Lending lending(*context.Vm());
        context.Vm()->Stopping().WaitFor(1s);
    }
    if (error) return Fail(error);
    deletes ? result.AssignBool(wasThere) : result.AssignText(text);
    return true;
}
