// The class httpSession: a script's way to a server, with the cookies and the sign-in of all requests there.
#pragma once

#include "engine/classes/http/ozr_web_request_object.h"
#include "engine/classes/system/ozr_sys_object.h"
#include "engine/net/http/ozr_http_session.h"
#include "engine/net/loader/ozr_request_loader.h"

class OzrWebConnectionObject : public OzrObject, public IHttpSessionObject {
public:
    using OzrObject::OzrObject;
    bool ReadProperty(int id, OzrData& value) override;
    bool CallMethod(int id, std::span<OzrData> arguments, OzrData& result) override;
    OzrHttpSession* NativeSession() override { return session_.get(); }

private:
    // None, with an error pending, for a URL that is not on the session's server.
    std::optional<OzrUrl> ResolveOnServer(const OzrData& text);
    std::unique_ptr<OzrHttpRequest> NewRequest(const OzrData& url);
    bool CreateRequest(std::span<OzrData> arguments, OzrData& result);
    bool Send(const char* method, OzrData& argument, OzrData& result);
    bool SendRequest(const char* method, OzrHttpRequest& request, int timeLimit, OzrData& result);
    bool Change(bool puts, std::span<OzrData> arguments, OzrData& result); // PUT or DELETE
    bool TakeBody(std::span<OzrData> arguments, OzrHttpRequest& request);
    std::unique_ptr<OzrHttpResponse> SendSignedIn(const char* method, OzrHttpRequest& request, int timeLimit);
    std::unique_ptr<OzrHttpResponse> AnswerFromArchive(const OzrHttpRequest& request);
    HttpAnswer Exchange(const char* method, OzrHttpRequest& request, int timeLimit);
    bool GetCookie(std::span<OzrData> arguments, OzrData& result);

    // The class's own methods.
    bool GetSession(OzrData& result);
    bool FindSession(OzrData& argument, OzrData& result);
    bool ToAbsoluteUrl(std::span<OzrData> arguments, OzrData& result);
    bool ResolveIfRelative(OzrUrl& url, const OzrUrl& base);
    bool MakeSession(std::shared_ptr<OzrHttpSession> session, OzrData& result);

    OzrRequestLoader* Loader() const { return OzrRequestLoader::Of(ContextOf(*this)); }

    std::shared_ptr<OzrHttpSession> session_; // null for an object that a script has made
};

extern const OzrClassEntry httpSessionClass;
