// Servers name a file in Japanese in one of two forms, and have nothing under the other.
#pragma once

#include "engine/net/http/http_answer.h"
#include "engine/net/http/ozr_http_request.h"

#include <functional>

// A path that is not in UTF-8 already goes out in Shift_JIS, and a GET that finds nothing once more in UTF-8,
// and there with the other one of two twins (twin_characters.h) too. As long as the program runs, requests
// begin with the form in which the server has found something last. The request's URL stays as it is, and
// when all forms fail, a file is "not there" only if no line was cut and no server was busy on the way.
HttpAnswer SendInEitherForm(OzrHttpRequest& request, const std::function<HttpAnswer()>& send);
