#include "engine/net/loader/ozr_request_loader.h"

#include "engine/archive/comment_cutter.h"
#include "engine/core/object/silent_attempt.h"
#include "engine/core/value/ozr_errors.h"
#include "engine/core/value/ozr_exception.h"
#include "engine/lang/code_reader.h"
#include "engine/lang/ozr_lang_context.h"
#include "engine/net/http/sign_in.h"
#include "engine/net/loader/package_loader.h"
#include "engine/net/loader/request_failure.h"
#include "engine/net/url/path_parts.h"
#include "engine/text/path_text.h"

namespace {

bool IsManifest(std::string_view data) {
    const bool isXml = data.starts_with("<?xml") || data.starts_with("\xEF\xBB\xBF<?xml");
    return isXml && data.find("<project") != data.npos; // some servers' excuses are XML, too
}

// One that names none has them all.
bool HasVersion(OzrArchiveTarget& archive, std::string_view version) {
    const OzaInfo* info = archive.GetInfo();
    return !info || info->version == version;
}

} // namespace

OzrRequestLoader* OzrRequestLoader::Of(OzrContext& context) {
    OzrPackageLoader* packages = OzrPackageLoader::Of(context);
    return packages ? &packages->requests : nullptr;
}

void OzrRequestLoader::Reset() {
    archives_.Clear();
    resources_.Clear();
    cache.Reset();
    notices.Clear();
    sandbox.Reset();
    tempFiles_.clear();
}

std::string OzrRequestLoader::ErrorText(int statusOrError, const std::string& reason) const {
    const bool isJapanese = context_.Language().Id() == LanguageId::Japanese;
    const std::string text =
        GetHttpErrorMessage(statusOrError, isJapanese ? MessageLanguage::Japanese : MessageLanguage::English);
    return reason.empty() ? text : text + ": " + reason;
}

// Where URLs come from and lead to.

OzrUrl OzrRequestLoader::ParseUrl(std::string_view text) {
    OzrUrl url;
    url.Parse(text, UrlUtf8Mode::On);
    return url;
}

// Applications may say where their relative URLs count from, for requests to their own server.
std::string OzrRequestLoader::ApplicationFolder(const OzrUrl& wanted) const {
    constexpr int applicationRoot = 39;
    static const NameKey systemObject("SYS"), systemClass("_sys_OBJECT");
    if (!context_.IsOnVmThread() || !context_.Root()) return {};
    const OzrUrl current = CurrentUrl(), start = sandbox.StartUrl();
    const bool isOwnServer = context_.StartedUrl().empty() || current.IsSameServer(start); // a file has none
    if (!isOwnServer || !current.IsSameServer(wanted)) return {};
    OzrObject* system = context_.Objects().FindChildObject(*context_.Root(), systemObject);
    if (!system || !system->IsKindOfClassName(systemClass)) return {};
    OzrData folder;
    return system->GetProperty(applicationRoot, folder) ? folder.GetText() : std::string();
}

bool OzrRequestLoader::ResolveUrl(const OzrUrl& base, const OzrUrl& url, OzrUrl& resolved) {
    OzrUrl result = url;
    if (result.GetScheme() == UrlScheme::None) {
        result.SetScheme(base.GetScheme());
        result.SetHost(base.GetHost());
        result.SetPort(base.GetPort());
    }
    if (result.IsRelative()) {
        std::string folder = ApplicationFolder(result), name;
        if (folder.empty() && !base.GetPath().empty()) SplitPath(base.GetPath(), folder, name);
        if (folder.empty()) {
            context_.Errors().SetError("OZR", OzrErrors::NoBaseUrl, {url.ToString()});
            return false;
        }
        result.SetPath(CombinePath(folder, result.GetPath()));
        result.SetHasUtf8Path(result.HasUtf8Path() || base.HasUtf8Path());
    }
    resolved = std::move(result);
    return !context_.resolver || context_.resolver->IsAvailable(resolved);
}

// One request.

std::optional<LoadedFile> OzrRequestLoader::Execute(const OzrRequest& request) {
    OzrUrl url;
    if (!ResolveUrl(request.base, request.url, url) || !sandbox.MayReach(url)) return {};
    if (!context_.resolver) {
        context_.Errors().SetError("OZR", OzrErrors::CommunicationFailed, {url.ToString()});
        return {};
    }
    // What a mounted archive holds, only it answers: the cache may still have that of an earlier release.
    const auto member = request.method == "GET" ? FindInArchives(url) : nullptr;
    std::optional<LoadedFile> kept = member ? std::nullopt : cache.Answer(request, url);
    const bool isLocal = member || (kept && !cache.ShouldAskFor(request, *kept));
    if (!isLocal) return Fetch(request, url, std::move(kept));
    context_.resolver->Resolve(request.method, url, &context_)->OnServedLocally(url);
    return member ? Take(request, *member, url) : std::move(kept);
}

// A kept one that was of no use so far stays until there is a better one.
std::optional<LoadedFile> OzrRequestLoader::Fetch(const OzrRequest& request, const OzrUrl& url,
                                                  std::optional<LoadedFile> kept) {
    std::optional<SilentAttempt> attempt;
    if (kept) attempt.emplace(context_.Errors());
    std::unique_ptr<IOzrResponse> response;
    SendSignedIn(request.caller, UnnamedScheme::TakesPassword, [&] {
        response = Send(request, *context_.resolver->Resolve(request.method, url, &context_));
        return response ? response->challenge : std::nullopt;
    });
    if (response) cache.OnAsked(request, url, response->status);
    std::optional<LoadedFile> fetched = response ? Take(request, *response, url) : std::nullopt;
    if (fetched && request.missingVersion) {
        const auto archive = OpenArchive(fetched->url, fetched->body);
        fetched->isOfUse = archive && HasVersion(*archive, *request.missingVersion);
    }
    if (kept && !(fetched && fetched->isOfUse)) return kept;
    // A new one takes the place of the kept one, unless the disk is full. It may also forbid to be kept.
    if (kept && fetched->lastModified.empty()) cache.Delete(url.GetHost(), url.GetPort(), url.GetPath());
    if (fetched && request.kind != ContentKind::Text) cache.Store(request, *fetched);
    return fetched;
}

std::unique_ptr<IOzrResponse> OzrRequestLoader::Send(const OzrRequest& request, IOzrRequestTarget& target) {
    std::unique_ptr<IOzrResponse> response;
    try {
        response = target.Send(static_cast<int>(request.values.size()), request.values.data());
    } catch (const OzrException& error) { // one with a text was reported where it happened
        if (!*error.what()) error.RaiseInContext(context_);
    }
    if (request.notifiesAfterSend) target.AfterSend();
    return response;
}

std::optional<LoadedFile> OzrRequestLoader::Take(const OzrRequest& request, IOzrResponse& response,
                                                 const OzrUrl& url) {
    constexpr int notFound = 404;
    const int status = response.GetStatusCode();
    LoadedFile file{.url = url, .isMissing = status == notFound};
    if (file.isMissing && request.canBeMissing) return file;
    if (status != 200) {
        RaiseRequestFailure(context_, url, response, ErrorText(status, response.reason));
        return {};
    }
    if (!response.GetExceptionText().empty()) {
        RaiseServerError(context_, url, response);
        return {};
    }
    // The designer fetches nothing from outside for a drawing, and has said so: that is no damaged archive.
    if (!response.reason.empty() && request.kind == ContentKind::Archive) {
        context_.Errors().SetError("OZR", OzrErrors::NothingImported, {""});
        return {};
    }
    if (!FollowTo(response.answeringUrl.value_or(url), file)) return {};
    file.contentType = response.GetContentType();
    if (!request.compiles)
        file.body = response.DetachBody();
    else if (!Compile(response, file))
        return {};
    if (response.IsCacheable()) file.lastModified = response.GetLastModified();
    file.isPersonal = response.isPersonal;
    return file;
}

// What another server has answered is that server's: its script, its neighbours, its entry in the cache.
bool OzrRequestLoader::FollowTo(const OzrUrl& answering, LoadedFile& file) {
    sandbox.OnAnswered(file.url, answering);
    if (answering.IsSameServer(file.url)) return true;
    file.url = answering;
    return sandbox.MayReach(answering);
}

// A server that serves scripts to a debugger names them in a header.
bool OzrRequestLoader::Compile(IOzrResponse& response, LoadedFile& file) {
    file.resourceId = response.GetSourceName();
    if (file.resourceId.empty()) file.resourceId = response.GetHeader("YoxResourceId");
    if (DebugHooks* hooks = context_.Hooks())
        hooks->OnFetched(file.resourceId, response.GetHeader("yox_break_point"));
    const SourcePosition position{.url = sandbox.TextOf(file.url), .resourceId = file.resourceId};
    const std::string bytes = response.DetachBody();
    if (onScript) onScript(position.url, bytes, response.isSecret);
    const int lostTexts = resources_.CountLost();
    if (!context_.CompileFile(bytes, position, file.code)) return false;
    file.isOfUse =
        HasStatements(file.code.Code()->bytes) && !IsCutOff(bytes) && resources_.CountLost() == lostTexts;
    return true;
}

// Archives and texts.

std::unique_ptr<OzrArchiveTarget> OzrRequestLoader::OpenArchive(const OzrUrl& url, std::string data) {
    if (IsManifest(data)) return std::make_unique<OzrArchiveTarget>(url, std::move(data));
    auto archive = std::make_unique<OzrArchiveTarget>(url);
    if (archive->OpenImage(std::move(data))) return archive;
    notices.Tell(LoadNotices::NoArchive, {ShownAddress(url)});
    return nullptr;
}

bool OzrRequestLoader::AddArchive(const OzrUrl& url, std::string data,
                                  std::optional<std::string_view> requiredVersion) {
    const bool isManifest = IsManifest(data);
    auto archive = OpenArchive(url, std::move(data));
    if (!archive || (requiredVersion && !HasVersion(*archive, *requiredVersion))) return false;
    if (!isManifest && url.IsHttp()) cache.Delete(url.GetHost(), url.GetPort(), url.GetPath() + "/*");
    archive->onDamaged = [this, name = ShownAddress(url), mark = cache.MarkerFor(url)] {
        notices.Tell(LoadNotices::NoArchive, {name});
        if (mark) mark();
    };
    archives_.Add(std::move(archive));
    return true;
}

std::optional<OzaInfo> OzrRequestLoader::FindArchiveInfo(const OzrUrl& base, const OzrUrl& url) {
    OzrUrl resolved;
    return ResolveUrl(base, url, resolved) ? GetArchiveInfo(resolved) : std::nullopt;
}

// A text that is not there is no error: the compiler says what it makes of that.
std::optional<std::string> OzrRequestLoader::GetResourceText(std::string_view scriptUrl,
                                                             std::string_view name) {
    const SilentAttempt attempt(context_.Errors());
    const OzrData language = context_.Language().GetLocaleValue("lang");
    return resources_.Find(sandbox.UrlOf(BackslashToSlash(std::string(scriptUrl))),
                           language.IsNull() ? std::string() : language.GetText(), name);
}

// Data for objects.

std::optional<LoadedFile> OzrRequestLoader::FetchUrlData(const OzrUrl& url) {
    OzrRequest request(CurrentUrl(), url);
    request.kind = ContentKind::Data;
    return Execute(request);
}

std::string OzrRequestLoader::FetchUrlToTempFile(const OzrUrl& url, const std::string& folder) {
    const std::optional<LoadedFile> data = FetchUrlData(url);
    if (!data) return {};
    plat::TempFile file("", folder);
    if (plat::WriteFile(file.Name(), data->body)) return {};
    return tempFiles_.emplace_back(std::move(file)).Name();
}
