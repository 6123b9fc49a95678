// Servers name a file in Japanese in one of two forms, and have nothing under the other.
#pragma once

#include "engine/net/http/http_answer.h"
#include "engine/net/http/ozr_http_request.h"

#include <functional>

// A path that finds nothing goes out once more in the other form, and in UTF-8 with the other one of two
// twins (twin_characters.h), too; one that came in UTF-8 stays so. Each request begins with the form in which
// the server has found something last, at first with Shift_JIS. The request's URL stays as it is.
// Only a GET goes on when a server refuses a form: others may be refused for what they hold.
HttpAnswer SendInEitherForm(OzrHttpRequest& request, const std::function<HttpAnswer()>& send);
