#include "engine/classes/runtime/runtime_object.h"

#include "engine/classes/errors/rtm_errors.h"
#include "engine/classes/runtime/runtime_messages.h"
#include "engine/core/classes/targets_with.h"
#include "engine/core/value/ozr_errors.h"
#include "engine/net/loader/ozr_request_loader.h"
#include "platform/base/files/file_associations.h"
#include "platform/base/files/file_names.h"
#include "platform/base/files/name_marks.h"
#include "platform/base/files/settings.h"
#include "platform/base/files/written_files.h"
#include "platform/base/text/codepage.h"

#include <algorithm>
#include <filesystem>

namespace {

using enum OzrRuntimeObject::Method;

constexpr int defaultMode = 5;

const char* VerbOf(int method) {
    switch (method) {
    case ShellOpen: return "open";
    case ShellExplore: return "explore";
    case ShellEdit: return "edit";
    case ShellLink: return "link";
    default: return nullptr;
    }
}

bool IsWord(std::string_view text) {
    return !text.empty() && std::all_of(text.begin(), text.end(), [](char c) {
        return (c >= '0' && c <= '9') || (c >= 'A' && c <= 'Z') || (c >= 'a' && c <= 'z');
    });
}

std::string SchemeOf(std::string_view link) {
    const std::string_view scheme = link.substr(0, link.find(':'));
    return scheme.size() < link.size() && IsWord(scheme) ? std::string(scheme) : std::string();
}

std::optional<plat::Opener> OpenerOf(const ShellVerbConfirm& request) {
    if (request.verb == "link") return plat::FindOpenerOfType("x-scheme-handler/" + SchemeOf(request.target));
    std::error_code error;
    const std::filesystem::path path(request.target);
    if (std::filesystem::is_directory(path, error)) return plat::FindOpenerOfType("inode/directory");
    const std::string ending = path.extension().string();
    return ending.empty() ? std::nullopt : plat::FindOpenerOfEnding(ending.substr(1));
}

std::optional<plat::SettingsKey> OpenSettings(const ShellVerbConfirm& request) {
    if (request.settingsKey.empty() || request.settingsName.empty()) return {};
    return plat::SettingsKey::Open(plat::FromNarrow(request.settingsKey), true);
}

} // namespace

bool RunsByItself(const NameKey& ending) {
    static constexpr const char* programs[] = {"lnk", "desktop", "exe", "com", "bat", "cmd", "pif", "scr"};
    return std::ranges::any_of(programs, [&](const char* each) { return ending.Names(each); });
}

bool OzrRuntimeObject::Fail(int code, MessageArguments arguments) const {
    Context().Errors().SetError("RTM", code, arguments);
    return false;
}

bool OzrRuntimeObject::TakeFileSystem(const OzrData& argument) {
    static const NameKey fileSystem("FileSystem");
    const bool takesObjects = TargetsWith::runtimeOfFileSystem.Holds(Context().Classes().ApiWord());
    OzrData value = argument;
    if (!takesObjects || !Context().ResolveReference(value)) return false;
    if (!value.IsReference(ReferenceKind::Object) || !value.Node()) return false;
    if (!AsObject(value.Node())->IsKindOfClassName(fileSystem)) return false;
    fileSystem_ = std::move(value);
    return true;
}

bool OzrRuntimeObject::Initialize(std::span<OzrData> arguments) {
    if (arguments.empty()) return true;
    if (arguments.size() == 1) {
        if (TakeFileSystem(arguments[0])) return true;
        const bool takesText = TargetsWith::runtimeOfText.Holds(Context().Classes().ApiWord());
        if (Context().ToString(arguments[0]) && !arguments[0].Text().empty() && takesText) return true;
    }
    Context().Errors().SetError("OZR", OzrErrors::WrongConstructorArgument);
    return false;
}

void OzrRuntimeObject::ReleaseReferences() {
    fileSystem_ = {};
    OzrObject::ReleaseReferences();
}

bool OzrRuntimeObject::CallMethod(int id, std::span<OzrData> arguments, OzrData& result) {
    if (id < FirstOwnMethod || Context().Classes().GetEdition() == Edition::Design)
        return OzrObject::CallMethod(id, arguments, result);
    plat::WriteWaitingText(); // other programs may read it
    if (id == Exec) return Execute(arguments);
    if (const auto answer = ContextOf(*this).Shell().CallHostMethod(*this, id, arguments, result))
        return *answer;
    if (const char* verb = VerbOf(id)) return OpenByVerb(verb, arguments);
    return OzrObject::CallMethod(id, arguments, result);
}

namespace {

// The user has agreed, or not. The parameters never pass through a command shell.
bool StartProgram(OzrObject& runtime, const plat::Opener& opener, const ShellExecConfirm& answer) {
    if (answer.answer != 0) {
        runtime.Context().Errors().SetError("PKG", answer.answer);
        return false;
    }
    auto words = plat::SplitCommandLine(plat::Utf8FromNarrow(answer.parameters));
    for (std::string& word : words) word = plat::WithoutMarks(std::move(word)); // files, most of the time
    auto process = plat::Process::Start(opener.program, opener.ArgumentsFor(words));
    if (!process) return false;
    if (answer.watch.empty()) return true;
    auto watch = std::make_unique<ShellWatch>();
    watch->process = std::move(process);
    watch->watch = answer.watch;
    watch->object = NodeRef<OzrObject>(&runtime);
    ContextOf(runtime).PostShellMessage(std::move(watch));
    return true;
}

} // namespace

// Starts the program that opens such documents, once the user agrees.
bool OzrRuntimeObject::Execute(std::span<OzrData> arguments) {
    for (OzrData& argument : arguments)
        if (!Context().ToString(argument)) return false;
    std::string kind(arguments[0].Text());
    if (kind.starts_with('.')) kind.erase(0, 1);
    if (RunsByItself(kind)) return Fail(RtmErrors::NoSuchDocument, {kind});
    const auto opener = IsWord(kind) ? plat::FindOpenerOfEnding(kind) : std::nullopt;
    if (!opener) return Fail(RtmErrors::NoProgram, {kind});

    auto question = std::make_unique<ShellExecConfirm>();
    if (const OzrRequestLoader* loader = OzrRequestLoader::Of(ContextOf(*this)))
        question->origin = loader->sandbox.CurrentAsker().ToString();
    question->documentKind = kind;
    question->program = plat::NarrowName(opener->program);
    question->parameters = arguments[1].Text();
    question->watch = arguments.size() > 2 ? arguments[2].Text() : "0";
    const auto reply = [opener = *opener](OzrObject& waiting, ShellMessage& answer, OzrData& output) {
        output.AssignBool(true);
        return StartProgram(waiting, opener, static_cast<ShellExecConfirm&>(answer));
    };
    OzrContext& context = ContextOf(*this);
    return context.WaitForShell(*this, *question, reply) && context.PostShellMessage(std::move(question));
}

// To a name on disk.
std::optional<std::string> OzrRuntimeObject::MapPath(std::string_view path) {
    OzrContext& context = ContextOf(*this);
    if (!fileSystem_.IsReference()) {
        context.RequireWorkFolder();
        return context.MapVirtualPath(path);
    }
    OzrObject& fileSystem = *AsObject(fileSystem_.Node());
    const OzrMethodEntry* method = fileSystem.Class().FindMethod("MapPath");
    OzrData argument = OzrData::OfText(path), mapped;
    const bool isMapped =
        method && fileSystem.CallMethod(method->id, {&argument, 1}, mapped) && context.ToString(mapped);
    return isMapped ? std::optional(plat::DiskName(mapped.Text())) : std::nullopt;
}

namespace {

bool FinishVerb(const OzrObject& runtime, const ShellVerbConfirm& answer, OzrData& output) {
    auto settings = OpenSettings(answer);
    const std::u16string name = plat::FromNarrow(answer.settingsName);
    if (answer.answer != 0) {
        if (settings) settings->Delete(name);
        runtime.Context().Errors().SetError("RTM", answer.verb == "link" ? RtmErrors::LinkRefused
                                                                         : RtmErrors::Refused);
        return false;
    }
    const auto opener = OpenerOf(answer);
    const bool isOpen =
        opener && plat::Process::Start(opener->program, opener->ArgumentsFor({answer.target}));
    output.AssignBool(isOpen);
    if (isOpen && settings) answer.remembers ? settings->Set(name, uint32_t(1)) : settings->Delete(name);
    return true;
}

} // namespace

bool OzrRuntimeObject::OpenByVerb(const char* verb, std::span<OzrData> arguments) {
    OzrContext& context = ContextOf(*this);
    auto question = std::make_unique<ShellVerbConfirm>();
    OzrData mode = arguments.size() > 1 ? arguments[1] : OzrData::OfInteger(defaultMode);
    OzrData itsVerb = arguments.size() > 2 ? arguments[2] : OzrData::OfText(verb);
    if (!context.ToString(arguments[0]) || !context.ToInteger(mode) || !context.ToString(itsVerb))
        return false;
    question->verb = itsVerb.Text();
    question->mode = mode.Integer();
    question->target = plat::Utf8FromNarrow(arguments[0].Text());
    if (question->verb != "link") {
        const std::optional<std::string> path = MapPath(arguments[0].Text());
        std::error_code error;
        if (!path || !std::filesystem::exists(*path, error))
            return context.Errors().IsClear() && Fail(RtmErrors::FileNotFound, {arguments[0].Text()});
        question->target = *path;
    }
    const auto reply = [](OzrObject& waiting, ShellMessage& answer, OzrData& output) {
        return FinishVerb(waiting, static_cast<ShellVerbConfirm&>(answer), output);
    };
    return context.WaitForShell(*this, *question, reply) && context.PostShellMessage(std::move(question));
}
