#include "tests/reserved_port.h"

#include <netinet/in.h>
#include <sys/socket.h>

#include <stdexcept>

ReservedPort::ReservedPort() : holder_(socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0)) {
    const int on = 1;
    sockaddr_in address{};
    address.sin_family = AF_INET;
    sockaddr* generic = reinterpret_cast<sockaddr*>(&address);
    socklen_t length = sizeof address;
    if (setsockopt(holder_.Get(), SOL_SOCKET, SO_REUSEADDR, &on, sizeof on) != 0 ||
        bind(holder_.Get(), generic, length) != 0 || getsockname(holder_.Get(), generic, &length) != 0)
        throw std::runtime_error("no port");
    number_ = ntohs(address.sin_port);
}
