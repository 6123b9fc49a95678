// Looking up host names without being held up by a name server.
#pragma once

#include <sys/socket.h>

#include <chrono>
#include <initializer_list>
#include <string>
#include <vector>

namespace plat {
class StopSignal;
}

struct HostAddress {
    sockaddr_storage socket{};
    socklen_t length = 0;

    const sockaddr* Get() const { return reinterpret_cast<const sockaddr*>(&socket); }
};

struct NameLookup {
    int error = 0; // as in socket_error
    std::vector<HostAddress> addresses;
    std::string officialName;
};

// Given up when the time is over or a signal comes; the system's own look-up then ends on a thread of its
// own.
NameLookup LookUpHost(const std::string& host, int port, std::chrono::milliseconds time,
                      std::initializer_list<const plat::StopSignal*> signals = {});

// This machine's name with its domain; looked up once.
const std::string& MachineName();
