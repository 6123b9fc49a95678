// Who is at the other end of a TCP connection.
#pragma once

#include <sys/types.h>

#include <compare>
#include <optional>
#include <string>

struct SocketAddress {
    std::string host; // such as "127.0.0.1"
    int port;
};

struct NetworkPeer {
    std::string address;
    std::optional<uid_t> user; // none: on another machine, or it has let go of the connection

    static NetworkPeer Find(const SocketAddress& peer, const SocketAddress& own);

    bool IsThisUser() const;
    std::string ToString() const; // "127.0.0.1 (hanako)" for another user of this machine
    auto operator<=>(const NetworkPeer&) const = default;
};
