// Every script, package, archive, picture and data file that a context loads by URL comes through its loader:
// from the host's cache, from a mounted archive, or from where the host's resolver sends the request.
#pragma once

#include "engine/net/loader/file_grants.h"
#include "engine/net/loader/ozr_archive_set.h"
#include "engine/net/loader/ozr_request.h"
#include "engine/net/loader/resource_files.h"

#include "engine/vm/context/ozr_context.h"
#include "platform/base/files/files.h"

class OzrRequestLoader {
public:
    explicit OzrRequestLoader(OzrContext& context) : context_(context) {}

    // The context's own; null when its host gave it none.
    static OzrRequestLoader* Of(OzrContext& context);

    void Reset();

    // False: the request has failed, with the error pending.
    bool Execute(OzrRequest& request);

    // Makes a URL absolute. False, with an error pending, when it has nothing to count from.
    bool ResolveUrl(const OzrUrl& base, const OzrUrl& url, OzrUrl& resolved);

    // Whether the running script may have what lies there; an error is pending when not.
    bool MayReach(const OzrUrl& url);
    void GrantFiles(std::string name) { files_.Add(std::move(name)); } // to scripts from servers, too
    void RevokeFiles(const std::string& name) { files_.Remove(name); }
    bool IsGranted(const std::string& diskName) const { return files_.Cover(diskName, {}); }

    static OzrUrl ParseUrl(std::string_view text);
    // Of the script that runs now. Frames keep it as a text, which may not lead back to the same URL.
    OzrUrl CurrentUrl() const;
    // Whose rights that script has: its own URL, or for a file that of the server that has loaded or started
    // it.
    OzrUrl Origin() const;

    // While it lives, requests are those of a server's archive; without one, again those of the running
    // script.
    class OnBehalfOf {
    public:
        OnBehalfOf(OzrRequestLoader& loader, std::optional<OzrUrl> archive)
            : loader_(loader), before_(std::exchange(loader.asking_, std::move(archive))) {}
        ~OnBehalfOf() { loader_.asking_ = std::move(before_); }
        OnBehalfOf(const OnBehalfOf&) = delete;
        OnBehalfOf& operator=(const OnBehalfOf&) = delete;

    private:
        OzrRequestLoader& loader_;
        std::optional<OzrUrl> before_;
    };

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

    // The host's cache, for GET requests of a kind, while no debugger is attached.
    IHostCache* cache = nullptr; // null: off
    bool LookupCache(OzrRequest& request);
    bool SaveToCache(const OzrRequest& request); // true also when there is nothing to keep
    void DeleteFromCache(const std::string& host, int32_t port, const std::string& path); // "*" ends a prefix
    std::optional<int64_t> GetCacheTime(const OzrUrl& server) const; // of its newest entry; none: no cache

    // For objects that show or read what lies behind a URL. Both ask for no sign-in.
    std::optional<std::string> FetchUrlData(const OzrUrl& url);
    // The file goes with the context's objects; empty when the request fails.
    std::string FetchUrlToTempFile(const OzrUrl& url, const std::string& folder = plat::TempRoot());

    std::string ErrorText(int statusOrError) const; // in the context's language

    // Hears of every script before it is compiled, on the machine's thread.
    std::function<void(const std::string& url, const std::string& bytes)> onScript;

private:
    enum class Outcome { Done, Failed, NeedsSignIn, SignedIn };

    bool CacheServes(const OzrRequest& request) const;
    std::string ApplicationFolder(const OzrUrl& wanted) const;
    Outcome Serve(OzrRequest& request);
    bool SignsInElsewhere(const OzrRequest& request, const IOzrResponse& response);
    std::unique_ptr<IOzrResponse> Send(OzrRequest& request, IOzrRequestTarget& target);
    bool Take(OzrRequest& request, IOzrResponse& response);
    bool Compile(OzrRequest& request, IOzrResponse& response);
    bool AskForSignIn(OzrRequest& request);
    void Remember(const OzrUrl& url, const std::string& text);
    OzrUrl ScriptUrl(const std::string& text) const;

    OzrContext& context_;
    OzrArchiveSet archives_;
    ResourceFiles resources_{*this};
    FileGrants files_;
    std::optional<OzrUrl> asking_; // of the machine's thread
    std::vector<plat::TempFile> tempFiles_;
    mutable std::mutex lock_;
    std::map<std::string, OzrUrl> unclearUrls_; // by the texts that mean something else when they are parsed
};
