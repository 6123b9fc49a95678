#include "engine/net/loader/ozr_plain_resolver.h"

#include "engine/net/loader/ozr_request_loader.h"
#include "engine/text/ignore_case.h"

namespace {

bool ForbidsCache(const std::string& header) {
    return EqualsIgnoreCase(header, "no-cache") || EqualsIgnoreCase(header, "no-store");
}

// The product's own header decides before the common ones. Those count only when they hold nothing else.
bool IsCacheable(const OzrHttpResponse& response) {
    if (response.url.GetScheme() == UrlScheme::File || response.GetHeader("Last-Modified").empty())
        return false;
    const std::string own = response.GetHeader("OZR-Cache-Control");
    if (own == "no-cache" || own == "cache") return own == "cache";
    return !ForbidsCache(response.GetHeader("Cache-Control")) && !ForbidsCache(response.GetHeader("Pragma"));
}

class PlainTarget : public IOzrRequestTarget {
public:
    PlainTarget(std::string method, const OzrUrl& url, std::optional<ScriptOrigin> asker,
                HttpSessionRegistry& sessions, ContextRequestHost& host)
        : IOzrRequestTarget(std::move(method), url),
          asker_(std::move(asker)),
          sessions_(sessions),
          session_(sessions.GetSession(url)),
          host_(host) {}

    std::unique_ptr<IOzrResponse> Send(int count, const OzrData* values) override;
    void AfterSend() override { sessions_.DeleteSessions(); }
    void OnServedLocally(const OzrUrl& url) override {
        if (session_) session_->SetLastUrl(url);
    }

private:
    std::unique_ptr<IOzrResponse> ToResponse(HttpAnswer answer) const;

    const std::optional<ScriptOrigin> asker_;
    HttpSessionRegistry& sessions_;
    std::shared_ptr<OzrHttpSession> session_; // null for URLs that cannot be served
    ContextRequestHost& host_;
};

std::unique_ptr<IOzrResponse> PlainTarget::Send(int count, const OzrData* values) {
    if (!session_) return nullptr;
    const std::unique_ptr<OzrHttpRequest> request = session_->CreateRequest();
    request->url = GetUrl();
    request->asker = asker_;
    if (count > 0 && !host_.ToFormFields(count, values, request->formFields)) return nullptr;
    request->AddHeader("Accept-Language", "ja");
    host_.OnTransfer(true);
    HttpAnswer answer = session_->Send(GetMethod(), *request, host_.GetStopSignal());
    host_.OnTransfer(false);
    return ToResponse(std::move(answer));
}

std::unique_ptr<IOzrResponse> PlainTarget::ToResponse(HttpAnswer answer) const {
    auto response = std::make_unique<IOzrResponse>(GetUrl());
    response->answeringUrl = answer.answeringUrl;
    response->challenge = answer.challenge;
    response->reason = answer.reason;
    if (!answer) {
        response->status = answer.error; // the loader finds its text as it does for a status
        return response;
    }
    response->status = answer->status;
    response->contentType = answer->GetHeader("Content-Type");
    response->exceptionText = answer->GetHeader("OZR-Exception");
    if (answer->status == 200) {
        response->lastModified = answer->GetHeader("Last-Modified");
        response->isCacheable = IsCacheable(*answer.response);
        response->isPersonal = answer->isPersonal;
    }
    response->headers = std::move(answer->headers);
    response->body = std::move(answer->body);
    return response;
}

} // namespace

std::unique_ptr<IOzrRequestTarget> OzrPlainResolver::Resolve(const std::string& method, const OzrUrl& url,
                                                             OzrContext* context) {
    OzrRequestLoader* loader = context ? OzrRequestLoader::Of(*context) : nullptr;
    return std::make_unique<PlainTarget>(
        method, url, loader ? std::optional(loader->sandbox.CurrentOrigin()) : std::nullopt, sessions_,
        host_);
}
