// Every script, package, archive, picture and data file that a context loads by URL comes through its loader:
// from the host's cache, from a mounted archive, or from where the host's resolver sends the request.
#pragma once

#include "engine/net/loader/load_notices.h"
#include "engine/net/loader/ozr_archive_set.h"
#include "engine/net/loader/ozr_request.h"
#include "engine/net/loader/request_cache.h"
#include "engine/net/loader/resource_files.h"
#include "engine/net/loader/sandbox.h"

#include "engine/vm/context/ozr_context.h"
#include "platform/base/files/files.h"

class OzrRequestLoader {
public:
    explicit OzrRequestLoader(OzrContext& context)
        : sandbox(context), cache(context), notices(context), context_(context) {}

    // The context's own; null when its host gave it none.
    static OzrRequestLoader* Of(OzrContext& context);

    void Reset();

    // None: the request has failed, with the error pending.
    std::optional<LoadedFile> Execute(const OzrRequest& request);

    static OzrUrl ParseUrl(std::string_view text);
    // Where the running script's relative URLs count from.
    OzrUrl CurrentUrl() const { return sandbox.CurrentUrl(); }
    // Makes a URL absolute. False, with an error pending, when it has nothing to count from.
    bool ResolveUrl(const OzrUrl& base, const OzrUrl& url, OzrUrl& resolved);

    // Mounts what was loaded from the URL: an archive, or only the "project.xml" of one. False when it is
    // neither, or has another version than the one that is required.
    bool AddArchive(const OzrUrl& url, std::string data,
                    std::optional<std::string_view> requiredVersion = {});
    bool IsArchiveMounted(const OzrUrl& url) const { return archives_.Has(url); }
    std::optional<OzaInfo> GetArchiveInfo(const OzrUrl& url) { return archives_.GetInfo(url); }
    std::optional<OzaInfo> FindArchiveInfo(const OzrUrl& base, const OzrUrl& url);
    std::unique_ptr<IOzrResponse> FindInArchives(const OzrUrl& url) { return archives_.FindResponse(url); }

    // The text behind "$$name" in a script.
    std::optional<std::string> GetResourceText(std::string_view scriptUrl, std::string_view name);

    // For objects that show or read what lies behind a URL. Both ask for no sign-in.
    std::optional<LoadedFile> FetchUrlData(const OzrUrl& url);
    // The file goes with the context's objects; empty when the request fails.
    std::string FetchUrlToTempFile(const OzrUrl& url, const std::string& folder = plat::TempRoot());

    // In the context's language, followed by what else is known.
    std::string ErrorText(int statusOrError, const std::string& reason = {}) const;

    // Hears of every script before it is compiled, on the machine's thread.
    std::function<void(const std::string& url, const std::string& bytes, bool isSecret)> onScript;

    Sandbox sandbox;
    RequestCache cache;
    LoadNotices notices;

private:
    std::string ApplicationFolder(const OzrUrl& wanted) const;
    std::unique_ptr<OzrArchiveTarget> OpenArchive(const OzrUrl& url, std::string data); // null: it is none
    std::optional<LoadedFile> Fetch(const OzrRequest& request, const OzrUrl& url,
                                    std::optional<LoadedFile> kept);
    std::unique_ptr<IOzrResponse> Send(const OzrRequest& request, IOzrRequestTarget& target);
    std::optional<LoadedFile> Take(const OzrRequest& request, IOzrResponse& response, const OzrUrl& url);
    bool FollowTo(const OzrUrl& answering, LoadedFile& file);
    bool Compile(IOzrResponse& response, LoadedFile& file);

    OzrContext& context_;
    OzrArchiveSet archives_;
    ResourceFiles resources_{*this, context_};
    std::vector<plat::TempFile> tempFiles_;
};
