// File URLs, answered from the disk as a server would.
#pragma once

#include "engine/net/http/http_answer.h"

// No response only for a file longer than the limit.
HttpAnswer AnswerFileUrl(const std::string& method, const OzrUrl& url, uint64_t longestBody);
