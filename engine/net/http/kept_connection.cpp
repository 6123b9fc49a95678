#include "engine/net/http/kept_connection.h"

#include <algorithm>

using namespace std::chrono_literals;

void KeptConnection::Keep(std::unique_ptr<OzrSocket> socket, std::string route, const Peer& peer,
                          uint32_t now) {
    const std::lock_guard guard(lock_);
    socket_ = std::move(socket);
    route_ = std::move(route);
    peer_ = peer;
    since_ = now;
}

std::unique_ptr<OzrSocket> KeptConnection::Take(const std::string& route, bool canBeRepeated, uint32_t now) {
    const std::lock_guard guard(lock_);
    std::unique_ptr<OzrSocket> socket = std::move(socket_);
    const bool isFresh = std::chrono::milliseconds(now - since_) < RestTime(canBeRepeated);
    return socket && isFresh && route_ == route && socket->IsQuiet() ? std::move(socket) : nullptr;
}

void KeptConnection::Close() {
    const std::lock_guard guard(lock_);
    socket_.reset();
}

// A peer that names no time may have a short one.
std::chrono::milliseconds KeptConnection::RestTime(bool canBeRepeated) const {
    constexpr std::chrono::milliseconds longest = 15s; // routers forget quiet connections, and tell nobody
    if (!peer_.patience) return canBeRepeated ? longest : 500ms;
    const std::chrono::milliseconds patience = *peer_.patience;
    const std::chrono::milliseconds margin = std::max({1000ms, patience / 10, peer_.roundTrip});
    return std::min(longest, canBeRepeated ? patience : patience - margin);
}
