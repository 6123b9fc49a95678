// File URLs, answered from the disk as a server would.
#pragma once

#include "engine/net/http/ozr_http_response.h"

// Null only for a file longer than the limit; the error then says so.
std::unique_ptr<OzrHttpResponse> AnswerFileUrl(const std::string& method, const OzrUrl& url,
                                               uint64_t longestBody, int& error);
