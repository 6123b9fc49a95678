// The address of a server as people enter it.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

struct HostAndPort {
    std::string host;
    int32_t port = 80;

    // "host:port"; without a port it is 0. An empty text changes nothing.
    void Parse(std::string_view text);

    // The port only when it is neither 80 nor 0.
    std::string ToString() const;
};

bool IsNumericHost(std::string_view host);
