#include "engine/net/loader/request_cache.h"

#include "engine/net/http/http_texts.h"
#include "engine/net/loader/ozr_request_loader.h"
#include "engine/net/loader/package_loader.h"

namespace {

CachePlace PlaceOf(const OzrUrl& url) {
    const bool isFile = url.GetScheme() == UrlScheme::File;
    return {.host = isFile ? "_localfile" : url.GetHost(),
            .port = url.GetPort(),
            .path = url.GetPath(),
            .isSecure = url.GetScheme() == UrlScheme::Https};
}

// A server that breaks off is there, too.
bool IsAnswer(int statusOrError) {
    const bool isStatus = statusOrError >= 100 && statusOrError < http_error::noAnswer;
    return isStatus || (statusOrError > http_error::noAnswer && statusOrError <= http_error::tooLarge);
}

std::string QuestionOf(const OzrRequest& request, const OzrUrl& url) {
    return url.ToString() + ' ' + std::string(request.missingVersion.value_or(""));
}

// What one application has been told, another one of the same scripts has not.
std::string ReaderNameOf(const ScriptAsker& asker) {
    const std::string script = asker.script.StoreName();
    const bool isForOther = asker.application.IsServer() && !asker.application.IsSame(asker.script);
    return isForOther ? script + ' ' + asker.application.StoreName() : script;
}

} // namespace

bool RequestCache::Serves(const OzrRequest& request) const {
    return host && request.method == "GET" && !context_.HasDebugger();
}

CachePlace RequestCache::PlaceFor(const LoadedFile& file) const {
    CachePlace place = PlaceOf(file.url);
    if (const OzrRequestLoader* loader = OzrRequestLoader::Of(context_))
        place.reader = ReaderNameOf(loader->sandbox.CurrentAsker());
    place.isPersonal = file.isPersonal;
    return place;
}

std::optional<LoadedFile> RequestCache::Answer(const OzrRequest& request, const OzrUrl& url) {
    if (request.kind == ContentKind::Text || !Serves(request)) return {};
    LoadedFile file{.url = url, .isFromCache = true};
    context_.PostStatus(ShellStatus::LocalData, ShellStatus::Begin, 0);
    std::optional<CacheEntry> entry = host->Lookup(PlaceFor(file));
    const bool isFound = entry && entry->kind == request.kind;
    context_.PostStatus(ShellStatus::LocalData, ShellStatus::End, isFound);
    if (!isFound) return {};
    file.isOfUse = entry->isOfUse;
    if (request.compiles)
        file.code.SetBytecode(std::move(entry->bytes));
    else
        file.body = std::move(entry->bytes);
    return file;
}

bool RequestCache::Store(const OzrRequest& request, const LoadedFile& file) {
    if (!Serves(request) || file.lastModified.empty()) return true;
    context_.PostStatus(ShellStatus::LocalData, ShellStatus::Begin, 0);
    const OzrBytecode* code = request.compiles ? file.code.Code() : nullptr;
    const bool isStored = host->Store(PlaceFor(file), file.lastModified,
                                      {request.kind, code ? code->bytes : file.body, file.isOfUse});
    context_.PostStatus(ShellStatus::LocalData, ShellStatus::End, 0);
    return isStored || context_.options != OzrContext::servesCache; // only there it matters
}

void RequestCache::Delete(const std::string& server, int32_t port, const std::string& path) {
    if (!host) return;
    const size_t star = path.find('*');
    if (star != std::string::npos && star > 0)
        return host->Delete({server, port, path.substr(0, star)}, true);
    host->Delete({server, port, path}, false);
    OzrUrl url;
    url.SetPath(path);
    if (IsArchiveExtension(url.GetExtension())) host->Delete({server, port, path + "/"}, true);
}

std::optional<int64_t> RequestCache::NewestTime(const OzrUrl& server) const {
    const CachePlace place = PlaceOf(server);
    return host ? std::optional(host->NewestTime(place.host, place.port)) : std::nullopt;
}

void RequestCache::MarkUseless(LoadedFile& file) {
    if (host && file.isOfUse && (file.isFromCache || !file.lastModified.empty()))
        host->MarkUseless(PlaceFor(file));
    file.isOfUse = false;
}

std::function<void()> RequestCache::MarkerFor(const OzrUrl& url) const {
    if (!host) return {};
    return [cache = host, place = PlaceFor({.url = url})] { cache->MarkUseless(place); };
}

bool RequestCache::ShouldAskFor(const OzrRequest& request, const LoadedFile& kept) const {
    const bool isWanted = kept.isOfUse && !request.missingVersion;
    return !isWanted && !isServerAway_ && !asked_.contains(QuestionOf(request, kept.url));
}

void RequestCache::OnAsked(const OzrRequest& request, const OzrUrl& url, int statusOrError) {
    if (!host) return;
    asked_.insert(QuestionOf(request, url));
    isServerAway_ |= !IsAnswer(statusOrError);
}

void RequestCache::Reset() {
    asked_.clear();
    isServerAway_ = false;
}
