// Whose script runs, and what it may reach. Whatever is loaded, stored or asked for a script goes by this
// answer.
#pragma once

#include "engine/net/loader/file_grants.h"
#include "engine/net/url/script_origin.h"

#include <map>
#include <mutex>
#include <optional>
#include <utility>

class OzrContext;

class Sandbox {
public:
    explicit Sandbox(OzrContext& context) : context_(context) {}
    void Reset();

    // Of the script that runs now.
    OzrUrl CurrentUrl() const;
    // Frames keep URLs as texts, and not every text leads back to the URL that it was made of.
    std::string TextOf(const OzrUrl& script);
    OzrUrl UrlOf(const std::string& text) const;

    // Where the application comes from, also when its address has led to another server. Only the first
    // answer counts: later the application itself could lead there.
    OzrUrl StartUrl() const;
    void OnAnswered(const OzrUrl& asked, const OzrUrl& answering);

    // Whose rights the running script has. A file has those of the server that has loaded or started it.
    ScriptOrigin CurrentOrigin() const;
    std::string stranger; // the key of somebody else's project that the user tests; else empty
    bool isTestRun = false;
    // With the application for which the script runs. Test runs of one's own projects count as this
    // machine's.
    ScriptAsker CurrentAsker() const;
    // Of a script that the running one loads.
    ScriptOrigin OriginOf(const OzrUrl& script) const;

    // Whether the running script may have what lies there; an error is pending when not.
    bool MayReach(const OzrUrl& url);
    void GrantFiles(std::string name) { files_.Add(std::move(name)); } // to scripts of servers, too
    void RevokeFiles(const std::string& name) { files_.Remove(name); }
    bool IsGranted(const std::string& diskName) const { return files_.Cover(diskName, {}); }

    // While it lives, requests are those of a server's archive; without one, again those of the running
    // script.
    class OnBehalfOf {
    public:
        OnBehalfOf(Sandbox& sandbox, std::optional<ScriptOrigin> archive)
            : sandbox_(sandbox), before_(std::exchange(sandbox.asking_, std::move(archive))) {}
        ~OnBehalfOf() { sandbox_.asking_ = std::move(before_); }
        OnBehalfOf(const OnBehalfOf&) = delete;
        OnBehalfOf& operator=(const OnBehalfOf&) = delete;

    private:
        Sandbox& sandbox_;
        std::optional<ScriptOrigin> before_;
    };

private:
    ScriptOrigin StartedBy() const; // the server; else of no URL

    OzrContext& context_;
    FileGrants files_;
    std::optional<ScriptOrigin> asking_; // of the machine's thread
    mutable std::mutex lock_;
    std::map<std::string, OzrUrl> unclearUrls_; // by their texts
    std::pair<OzrUrl, OzrUrl> answeredStart_;   // what was asked for, and who has answered
};
