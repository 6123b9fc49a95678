#include "engine/debug/silent_peer.h"

#include <netinet/in.h>
#include <netinet/tcp.h>
#include <sys/socket.h>

// No TCP_USER_TIMEOUT: it would also end the link to a designer that reads nothing more behind an open box.
void NoticeSilentPeer(int socket) {
    constexpr struct {
        int level, name, value;
    } options[] = {{SOL_SOCKET, SO_KEEPALIVE, 1},
                   {IPPROTO_TCP, TCP_KEEPIDLE, 60},
                   {IPPROTO_TCP, TCP_KEEPINTVL, 10},
                   {IPPROTO_TCP, TCP_KEEPCNT, 6}};
    for (const auto& [level, name, value] : options) setsockopt(socket, level, name, &value, sizeof value);
}
