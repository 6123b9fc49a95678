// Who is at the other end of a connection inside this machine.
#pragma once

#include <string>

struct SocketAddress {
    std::string host; // such as "127.0.0.1"
    int port;
};

// True also where the system does not tell, as in some containers.
bool IsOfThisUser(const SocketAddress& peer, const SocketAddress& own);
