// How a host serves URLs to the engine. The engine opens nothing itself: it asks the resolver for a target,
// lets the target send the request, and reads the response.
#pragma once

#include "engine/net/http/http_challenge.h"
#include "engine/net/http/ozr_http_message.h"

#include <memory>

class OzrContext;
class OzrData;

class IOzrResponse {
public:
    explicit IOzrResponse(const OzrUrl& url) : url_(url) {}
    virtual ~IOzrResponse() = default;

    const OzrUrl& GetUrl() const { return url_; }
    const std::string& GetSourceName() const { return sourceName; } // for the debugger
    int GetStatusCode() const { return status; }
    const std::string& GetContentType() const { return contentType; } // with its parameters
    const std::string& GetExceptionText() const { return exceptionText; }
    uint32_t GetFlags() const { return flags; }
    size_t GetBodyLength() const { return body.size(); }
    const char* GetBody() const { return body.c_str(); }
    std::string DetachBody() { return std::exchange(body, {}); }
    const std::string& GetLastModified() const { return lastModified; }
    bool IsCacheable() const { return isCacheable; }
    std::string GetHeader(const DualString& name) const { return headers.Get(name); }

    // Filled by whoever makes the response.
    std::string sourceName;
    int status = 200;
    std::string contentType;
    uint32_t flags = 1;
    std::string body;
    std::string lastModified;
    bool isCacheable = false;
    bool isPersonal = false;   // for a user who had signed in
    bool isSecret = false;     // out of an encrypted archive: nobody may show it
    std::string exceptionText; // of a script on the server that failed, although the status is 200
    HttpHeaders headers;
    std::string reason;                     // what else is known of a failure
    std::optional<OzrUrl> answeringUrl;     // where redirects have led
    std::optional<HttpChallenge> challenge; // what the user could answer to make it another response

private:
    OzrUrl url_;
};

// One request. It belongs to the loader, which deletes it when the request is over.
class IOzrRequestTarget {
public:
    IOzrRequestTarget(std::string method, const OzrUrl& url) : method_(std::move(method)), url_(url) {}
    virtual ~IOzrRequestTarget() = default;

    // With the values that the script passed after the URL. Null when nothing could be fetched.
    virtual std::unique_ptr<IOzrResponse> Send(int count, const OzrData* values) = 0;

    virtual void Notify(uint32_t) {}
    virtual void AfterSend() {}
    virtual void OnServedLocally(const OzrUrl&) {} // by a cache or an archive, in place of Send

    const std::string& GetMethod() const { return method_; }
    const OzrUrl& GetUrl() const { return url_; }

private:
    std::string method_;
    OzrUrl url_;
};

// Lives as long as its host keeps it. Called on the thread of the request, which may be any.
class IOzrRequestResolver {
public:
    virtual ~IOzrRequestResolver() = default;

    virtual bool IsAvailable(const OzrUrl&) { return true; }

    // A target for every URL, also for those that the host cannot serve.
    virtual std::unique_ptr<IOzrRequestTarget> Resolve(const std::string& method, const OzrUrl& url,
                                                       OzrContext* context) = 0;

    // The context is cleaned up.
    virtual void Reset() {}
};
