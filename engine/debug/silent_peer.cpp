#include "engine/debug/silent_peer.h"

#include <netinet/in.h>
#include <netinet/tcp.h>
#include <sys/socket.h>

void NoticeSilentPeer(int socket) {
    constexpr struct {
        int level, name, value;
    } options[] = {{IPPROTO_TCP, TCP_USER_TIMEOUT, 120'000}, // else it tries for a quarter of an hour to send
                   {SOL_SOCKET, SO_KEEPALIVE, 1},
                   {IPPROTO_TCP, TCP_KEEPIDLE, 60},
                   {IPPROTO_TCP, TCP_KEEPINTVL, 10}};
    for (const auto& [level, name, value] : options) setsockopt(socket, level, name, &value, sizeof value);
}
