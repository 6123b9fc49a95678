// How the runtime speaks to servers: its name, its patience and its proxy.
#pragma once

#include "engine/net/http/ozr_http_settings.h"

#include <atomic>

struct ProxySwitch {
    std::string value;
    bool isTestServer = false;
};

// The proxy is the value of that switch. Without one the environment names it, while the flag is not 0; the
// flag must outlive all sessions.
OzrHttpSettings DeviceHttpSettings(const ProxySwitch& proxy, const std::atomic<int>& usesSystemProxy);
