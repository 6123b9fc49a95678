#pragma once

#include "engine/net/http/http_proxy.h"

#include <optional>

// What "http_proxy" or "https_proxy" says, with "no_proxy"; no value when there is no proxy.
std::optional<HttpProxy> GetIEProxySettings(const char* variable = "http_proxy");
