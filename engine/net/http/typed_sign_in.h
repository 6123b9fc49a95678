// A name and password that the user types, in the bytes that servers and proxies get.
#pragma once

#include "engine/net/http/http_proxy.h"

// What code page 932 holds goes out in it, as servers know it from older devices; all else in UTF-8.
HttpSignIn TypedSignIn(std::u16string_view userName, std::u16string_view password);

std::u16string ShownUserName(std::string_view sent);
