// The connection that rests between two requests of a session.
#pragma once

#include "engine/net/sockets/ozr_socket.h"

#include <mutex>

// Any thread. The clock is plat::TickCount, which goes on while the machine sleeps.
class KeptConnection {
public:
    // What is known of its peer, so that no request is on its way just when that closes it.
    struct Peer {
        std::optional<std::chrono::seconds> patience = {}; // as it says itself
        std::chrono::milliseconds roundTrip{0};
    };

    // Connections with the same route can stand in for each other.
    void Keep(std::unique_ptr<OzrSocket> socket, std::string route, const Peer& peer, uint32_t now);

    // Null when the request needs a new one. One that can be sent again may try for longer.
    std::unique_ptr<OzrSocket> Take(const std::string& route, bool canBeRepeated, uint32_t now);

    void Close();

private:
    std::chrono::milliseconds RestTime(bool canBeRepeated) const;

    std::mutex lock_;
    std::unique_ptr<OzrSocket> socket_;
    std::string route_;
    Peer peer_;
    uint32_t since_ = 0;
};
