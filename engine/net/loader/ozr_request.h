// One load by URL: what is asked for, and what came of it.
#pragma once

#include "engine/net/loader/host_cache.h"
#include "engine/net/url/ozr_url.h"

#include "engine/core/object/ozr_object.h"

#include <span>

struct OzrRequest {
    OzrRequest(OzrUrl baseUrl, OzrUrl wantedUrl) : base(std::move(baseUrl)), url(std::move(wantedUrl)) {}

    // The same for a script, which comes back compiled.
    OzrRequest ForScript(ContentKind scriptKind = ContentKind::Script) const {
        OzrRequest request = *this;
        request.compiles = true;
        request.kind = scriptKind;
        return request;
    }

    OzrUrl base; // for a relative URL: the running script's
    OzrUrl url;
    std::string method = "GET";
    std::span<const OzrData> values;      // that the script passed after the URL; they are sent
    bool compiles = false;                // the body is a script
    ContentKind kind = ContentKind::Text; // other kinds may come from the host's cache
    OzrObject* caller = nullptr; // whose call waits while the user is asked to sign in; null: nobody is asked
    bool notifiesAfterSend = false; // the target, which may then drop its sessions
    bool canBeMissing = false;      // then a 404 is an answer, not an error
    // The kept archive has another one: the server is asked for this, and nothing else replaces what is kept.
    std::optional<std::string_view> missingVersion{};
};

struct LoadedFile {
    // The "charset" of the content type; empty when there is none.
    std::string GetContentTypeCharset() const;

    OzrUrl url; // absolute, on the server that has answered
    bool isFromCache = false;
    bool isMissing = false; // the server has none
    bool isOfUse = true;    // so far as is known: else the next start asks for it again
    std::string resourceId;
    std::string contentType;
    std::string lastModified; // empty: nobody may keep the answer
    bool isPersonal = false;  // only the applications that have asked may have it from the cache
    OzrData code;             // of a script
    std::string body;         // of everything else
};
