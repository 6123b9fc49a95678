// The log of what scripts ask servers for, "http.log" in the work folder. Off unless the context's option is
// set.
#pragma once

#include "engine/net/http/ozr_http_request.h"
#include "engine/net/http/ozr_http_response.h"

class OzrContext;

// Only this user can read it; values that look like passwords are left out.
class HttpLog {
public:
    explicit HttpLog(const OzrContext& context);

    void Request(const OzrHttpRequest& request, const std::string& method) const;
    void Response(const OzrHttpResponse& response) const;
    void Failure(int code, const std::string& text) const;

private:
    void Append(const std::string& text) const;

    std::string file_; // empty: nothing is logged
};
