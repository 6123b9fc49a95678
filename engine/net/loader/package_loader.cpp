#include "engine/net/loader/package_loader.h"

#include "engine/core/classes/targets_with.h"
#include "engine/core/object/silent_attempt.h"
#include "engine/core/value/ozr_errors.h"
#include "engine/lang/ozr_asm_code.h"
#include "engine/net/http/body_text.h"
#include "engine/net/loader/project_manifest.h"
#include "engine/net/url/path_parts.h"
#include "engine/text/ignore_case.h"
#include "engine/vm/context/start_url.h"
#include "engine/vm/machine/ozr_function_object.h"
#include "engine/vm/machine/ozr_symbol_table.h"

namespace {

bool IsScriptExtension(std::string_view extension) {
    return EqualsIgnoreCase(extension, "ozr") || EqualsIgnoreCase(extension, "ozr41");
}

OzrUrl Below(OzrUrl url, std::string_view name) {
    url.SetPath(url.GetPath() + "/" + std::string(name));
    url.SetParams({});
    return url;
}

// The context starts the host's "rootHandler.ozr" as it starts an application.
bool IsRootHandler(const OzrContext& context, std::span<OzrData> arguments) {
    return !arguments.empty() && arguments[0].GetText() == RootHandlerUrl(context.Shell().baseFolder);
}

// Without a module, it makes way for the application's own.
void LendErrorHandler(OzrContext& context, const OzrObject& root) {
    static const NameKey name("OnException");
    auto* handler = dynamic_cast<OzrFunctionObject*>(context.Objects().FindChildObject(root, name));
    if (handler) handler->origin.module = 0;
}

} // namespace

bool IsArchiveExtension(std::string_view extension) {
    return EqualsIgnoreCase(extension, "oza") || EqualsIgnoreCase(extension, "oza41");
}

bool OzrPackageLoader::Fail(int error, MessageArguments arguments) const {
    context_.Errors().SetError("OZR", error, arguments);
    return false;
}

void OzrPackageLoader::Reset() {
    background.CancelAll();
    requests.Reset();
    imports_.Clear();
    if (context_.resolver) context_.resolver->Reset();
}

// Early targets know no archives: there the extension means nothing.
bool OzrPackageLoader::IsArchive(const OzrUrl& url) const {
    return TargetsWith::archives.Holds(context_.Classes().ApiWord()) &&
           IsArchiveExtension(url.GetExtension());
}

bool OzrPackageLoader::CallMethod(OzrObject& object, int method, std::span<OzrData> arguments, OzrData&) {
    switch (method) {
    case MethodId::GetCsv: return LoadCsv(object, arguments);
    case MethodId::Cache: return !requests.cache.host || PreloadUrl(object, arguments);
    case MethodId::Get: return ExecuteGet(object, arguments, ContentKind::Script);
    default: { // a start always asks the server
        const bool isDone = ExecuteGet(object, arguments, ContentKind::Text);
        if (IsRootHandler(context_, arguments)) LendErrorHandler(context_, object);
        return isDone;
    }
    }
}

std::optional<OzrRequest> OzrPackageLoader::RequestFor(OzrObject& self, std::span<OzrData> arguments) const {
    if (arguments.empty() || arguments[0].IsUndefined() || !context_.ToString(arguments[0])) return {};
    OzrRequest request(requests.CurrentUrl(), requests.ParseUrl(arguments[0].Text()));
    request.values = arguments.subspan(1);
    if (!request.values.empty()) request.method = "POST";
    request.caller = &self;
    return request;
}

// Running scripts.

bool OzrPackageLoader::RunScript(const LoadedFile& script, const OzrData& self) {
    RunRequest run;
    run.code = script.code;
    run.self = self;
    run.position = {.url = requests.sandbox.TextOf(script.url), .resourceId = script.resourceId};
    run.event = context_.Machine().CurrentEvent();
    run.isTopLevel = context_.Machine().RunsTopLevel();
    run.symbols = OzrvmSymbolTable::Empty(requests.sandbox.OriginOf(script.url).ToString());
    const Sandbox::OnBehalfOf itself(requests.sandbox, {});
    OzrData result;
    return context_.RunFrame(run, result);
}

bool OzrPackageLoader::ExecuteGet(OzrObject& self, std::span<OzrData> arguments, ContentKind scriptKind,
                                  bool notifiesAfterSend) {
    auto request = RequestFor(self, arguments);
    if (!request) return false;
    request->notifiesAfterSend = notifiesAfterSend;
    const bool isArchive = IsArchive(request->url);
    auto file = requests.Execute(isArchive ? *request : request->ForScript(scriptKind));
    if (!file) return false;
    return isArchive ? Mount(*file) && ReadProject(file->url, true)
                     : RunScript(*file, OzrData::OfReference(&self));
}

bool OzrPackageLoader::RunUrl(OzrObject& self, std::span<OzrData> arguments) {
    const auto request = RequestFor(self, arguments);
    const auto script = request ? requests.Execute(request->ForScript()) : std::nullopt;
    return script && RunScript(*script, OzrData::OfReference(&self));
}

bool OzrPackageLoader::PreloadUrl(OzrObject& self, std::span<OzrData> arguments) {
    const auto request = RequestFor(self, arguments);
    return request && requests.Execute(request->ForScript());
}

bool OzrPackageLoader::PrefetchUrl(OzrObject& self, std::span<OzrData> arguments) {
    const auto request = RequestFor(self, arguments);
    const auto file = request ? requests.Execute(*request) : std::nullopt;
    return file && requests.cache.Store(*request, *file);
}

// The array takes the text as it would take a literal block of the script.
bool OzrPackageLoader::LoadCsv(OzrObject& array, std::span<OzrData> arguments) {
    constexpr std::string_view tag = "<csv>";
    const auto request = RequestFor(array, arguments);
    const auto file = request ? requests.Execute(*request) : std::nullopt;
    if (!file) return false;
    const OzrOperatorEntry* fill = context_.Classes().FindOperator(OperatorCode::Stream, "[]", tag);
    if (!fill) return Fail(OzrErrors::CannotProcess, {array.Name(), "GetCSV"});
    std::string literal;
    AppendItem(literal, tag);
    AppendItem(literal, 0);
    AppendItem(literal, "\n" + TextOfBody(file->body, file->GetContentTypeCharset()));
    OzrData operand, result;
    operand.SetTextTyped(literal, OzrDataType::Object);
    IOzrBindings::ChangeScope changes(context_.Bindings());
    if (!fill->function(context_, *fill, array, operand, result)) return false;
    context_.Bindings().NotifyChange(array, IOzrBindings::AllProperties);
    changes.Finish();
    return true;
}

// Imports.

bool OzrPackageLoader::ImportPackage(std::string_view name) {
    OzrUrl url;
    url.SetPath(std::string(name) + ".ozr");
    return ImportPackage(url, std::string(name));
}

bool OzrPackageLoader::ImportUrl(std::string_view url, std::optional<std::string_view> version) {
    return ImportUrl(requests.ParseUrl(url), version);
}

bool OzrPackageLoader::ImportUrl(const OzrUrl& url, std::optional<std::string_view> version) {
    OzrUrl resolved;
    if (!requests.ResolveUrl(requests.CurrentUrl(), url, resolved)) return false;
    if (resolved.GetScheme() == UrlScheme::Plugin)
        return loadPlugin ? loadPlugin(resolved) : Fail(OzrErrors::WrongUrl);
    const std::string extension = resolved.GetExtension();
    if (IsScriptExtension(extension)) {
        std::string folder, name;
        SplitPath(resolved.GetPath(), folder, name);
        name.resize(name.size() - extension.size() - 1);
        return ImportPackage(resolved, name);
    }
    return IsArchive(resolved) ? ImportArchive(resolved, version) : Fail(OzrErrors::WrongUrl);
}

// A package is imported once; whatever it has made goes by its name.
bool OzrPackageLoader::ImportPackage(const OzrUrl& url, const std::string& name) {
    const OzrClassManager& classes = context_.Classes();
    const OzrPackageDescriptor* package = classes.FindPackage(name);
    if (package && package->IsBuiltIn()) return Fail(OzrErrors::BuiltInPackage, {name});
    const OzrClassDescriptor* known = package ? nullptr : classes.FindClass(name);
    if (known && known->origin == ClassOrigin::BuiltIn) return Fail(OzrErrors::BuiltInClass, {name});
    OzrObject* global = context_.Global();
    const bool isThere = package || known || (global && context_.Objects().FindChildObject(*global, name));
    if (!isThere) return global && LoadPackage(url, name);
    if (const auto asked = AddressOf(url)) imports_.OnKnown(name, *asked);
    return true;
}

// None where relative URLs have nothing to count from.
std::optional<OzrUrl> OzrPackageLoader::AddressOf(const OzrUrl& url) {
    const SilentAttempt attempt(context_.Errors());
    OzrUrl address;
    if (requests.ResolveUrl(requests.CurrentUrl(), url, address)) return address;
    return {};
}

bool OzrPackageLoader::LoadPackage(const OzrUrl& url, const std::string& name) {
    OzrRequest request(requests.CurrentUrl(), url);
    request.caller = context_.Global();
    imports_.OnBegin(name, AddressOf(url).value_or(url));
    auto script = requests.Execute(request.ForScript());
    if (script) imports_.OnAnswered(name, script->url);
    if (script && RunImportedCode(*script, name)) return true;
    imports_.OnFailed(name);
    return false;
}

bool OzrPackageLoader::RunImportedCode(LoadedFile& script, const std::string& name) {
    OzrObject& global = *context_.Global();
    OzrData self = OzrData::OfReference(&global);
    const OzrPackageDescriptor* package = context_.Machine().CurrentPackage();
    if (package) self.SetPackage(package);
    if (!RunScript(script, self)) return false;
    const OzrClassManager& classes = context_.Classes();
    const bool isThere =
        classes.FindClass(name) || classes.FindPackage(name) || (!package && global.FindChild(NameKey(name)));
    if (isThere) return true;
    requests.cache.MarkUseless(script);
    return Fail(OzrErrors::NothingImported, {name});
}

bool OzrPackageLoader::Mount(LoadedFile& archive) {
    return requests.AddArchive(archive.url, std::move(archive.body)) ||
           Fail(OzrErrors::NothingImported, {""});
}

bool OzrPackageLoader::IsMountedAs(const OzrUrl& archive, std::optional<std::string_view> version) {
    const auto info = requests.GetArchiveInfo(archive);
    if (!version || !info || EqualsIgnoreCase(info->version, *version)) return true;
    return Fail(OzrErrors::OtherVersionImported, {info->version, *version});
}

bool OzrPackageLoader::ImportArchive(const OzrUrl& url, std::optional<std::string_view> version) {
    const std::string name = ShownAddress(url);
    if (requests.IsArchiveMounted(url)) {
        imports_.OnKnown(name, url);
        return IsMountedAs(url, version);
    }
    if (!context_.Global()) return false;
    // The server may have a later version than the cache, or the whole archive instead of a part.
    for (bool isSecond : {false, true}) {
        OzrRequest request(requests.CurrentUrl(), url);
        request.kind = ContentKind::Archive;
        request.caller = context_.Global();
        if (isSecond) request.missingVersion = version;
        auto archive = requests.Execute(request);
        if (!archive) return false;
        if (requests.IsArchiveMounted(archive->url)) return IsMountedAs(archive->url, version);
        if (requests.AddArchive(archive->url, std::move(archive->body), version)) {
            imports_.OnBegin(name, url);
            if (ReadProject(archive->url, false)) return true;
            imports_.OnFailed(name);
            return false;
        }
        if (!version)
            requests.cache.MarkUseless(*archive); // other applications may want the one that is there
        if (isSecond || !archive->isFromCache) break;
    }
    return version ? Fail(OzrErrors::VersionNotFound, {*version}) : Fail(OzrErrors::NothingImported, {""});
}

// What an archive's "project.xml" asks for: imports, and a script that starts the application.
bool OzrPackageLoader::ReadProject(const OzrUrl& archive, bool startsUp) {
    constexpr std::string_view newestKnown = "1.0.99"; // compared as a text
    const OzrUrl root = Below(archive, "");
    const auto file = requests.FindInArchives(Below(archive, "project.xml"));
    const auto runNothing = [&] {
        if (startsUp && onNoStartUp) onNoStartUp(archive);
        return true;
    };
    if (!file || file->GetStatusCode() == 404) return runNothing(); // archives need none
    const bool isWhole =
        file->GetStatusCode() == 200 || Fail(OzrErrors::NothingImported, {archive.ToString()});
    const auto manifest = isWhole ? ReadProjectManifest(context_, file->DetachBody()) : std::nullopt;
    if (!manifest) {
        LoadedFile useless{.url = archive, .isFromCache = true};
        requests.cache.MarkUseless(useless);
        return false;
    }
    if (manifest->archiveVersion > newestKnown)
        return Fail(OzrErrors::UnknownArchiveVersion, {archive.ToString()});
    context_.Classes().LoadProjectReferences(archive.ToString(), manifest->document.get());
    std::optional<Sandbox::OnBehalfOf> server;
    if (archive.IsHttp()) server.emplace(requests.sandbox, ScriptOrigin(archive));
    for (const std::string& import : manifest->imports) {
        OzrUrl url;
        if (!requests.ResolveUrl(root, requests.ParseUrl(import), url) || !ImportUrl(url, {})) return false;
    }
    if (!startsUp || !manifest->startUp) return runNothing();
    OzrRequest request(root, requests.ParseUrl(*manifest->startUp));
    request.caller = context_.Root();
    const auto script = requests.Execute(request.ForScript());
    return script && RunScript(*script, OzrData::OfReference(context_.Root()));
}
