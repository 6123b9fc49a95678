// The class httpRequest: a script fills it with headers, form fields and a body, and a session sends it.
#pragma once

#include "engine/core/object/ozr_object.h"
#include "engine/net/http/ozr_http_request.h"

class OzrWebRequestObject : public OzrObject {
public:
    using OzrObject::OzrObject;
    bool CallMethod(int id, std::span<OzrData> arguments, OzrData& result) override;

    // Of a session's; the URL shows as the script wrote it.
    static NodeRef<OzrObject> Make(IOzrContext& context, std::unique_ptr<OzrHttpRequest> request,
                                   const OzrData& url);
    int TimeLimit(); // in seconds, 0: the session's own

    std::unique_ptr<OzrHttpRequest>
        request; // null for an object that a script has made, and once it is sent away
};

extern const OzrClassEntry httpRequestClass;
