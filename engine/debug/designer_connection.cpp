#include "engine/debug/designer_connection.h"

#include "engine/debug/silent_peer.h"

#include <netdb.h>
#include <netinet/tcp.h>
#include <poll.h>
#include <sys/socket.h>
#include <sys/un.h>

#include <random>

using namespace std::chrono_literals;

namespace {

plat::Descriptor Connect(const sockaddr& address, socklen_t length) {
    plat::Descriptor made(socket(address.sa_family, SOCK_STREAM | SOCK_CLOEXEC, 0));
    if (made && connect(made.Get(), &address, length) != 0) made.Close();
    return made;
}

} // namespace

std::unique_ptr<DesignerConnection> DesignerConnection::OfLocal(const std::string& path) {
    sockaddr_un address{.sun_family = AF_UNIX, .sun_path = {}};
    if (path.size() >= sizeof address.sun_path) return nullptr;
    path.copy(address.sun_path, path.size());
    plat::Descriptor socket = Connect(reinterpret_cast<const sockaddr&>(address), sizeof address);
    return socket ? std::make_unique<DesignerConnection>(std::move(socket)) : nullptr;
}

std::unique_ptr<DesignerConnection> DesignerConnection::OfHost(const std::string& host, int port) {
    addrinfo wanted{}, *first = nullptr;
    wanted.ai_socktype = SOCK_STREAM;
    if (getaddrinfo(host.c_str(), std::to_string(port).c_str(), &wanted, &first) != 0) return nullptr;
    const std::unique_ptr<addrinfo, void (*)(addrinfo*)> addresses(first, freeaddrinfo);
    plat::Descriptor socket;
    for (const addrinfo* each = first; each && !socket; each = each->ai_next)
        socket = Connect(*each->ai_addr, each->ai_addrlen);
    if (!socket) return nullptr;
    const int on = 1; // a stop is two short messages
    setsockopt(socket.Get(), IPPROTO_TCP, TCP_NODELAY, &on, sizeof on);
    NoticeSilentPeer(socket.Get());
    auto connection = std::make_unique<DesignerConnection>(std::move(socket));
    return connection->ShakeHands() ? std::move(connection) : nullptr;
}

// The designer hears one at a time, and a silent one for up to a minute.
bool DesignerConnection::ShakeHands() {
    const auto exchange = [this](uint32_t sent, uint32_t expected) {
        return Write(EncodeWord(sent)) && Read(sizeof sent, 65s) == EncodeWord(expected);
    };
    const uint32_t challenge = std::random_device("getentropy")();
    return exchange(challenge, ProofOf(challenge)) && exchange(1, 1);
}

std::optional<std::string> DesignerConnection::Read(size_t count, Time time) {
    std::string bytes(count, '\0');
    for (size_t got = 0; got < count;) {
        if (plat::WaitFor(socket_.Get(), POLLIN, time, {&stop_}) != plat::WaitResult::Ready)
            return std::nullopt;
        const ssize_t more = recv(socket_.Get(), bytes.data() + got, count - got, 0);
        if (more == 0 || (more < 0 && errno != EINTR)) return std::nullopt;
        if (more > 0) got += static_cast<size_t>(more);
    }
    return bytes;
}

bool DesignerConnection::Write(std::string_view bytes) {
    const std::lock_guard guard(sending_);
    while (!bytes.empty()) {
        const ssize_t sent = send(socket_.Get(), bytes.data(), bytes.size(), MSG_NOSIGNAL);
        if (sent < 0 && errno != EINTR) return false;
        if (sent > 0) bytes.remove_prefix(static_cast<size_t>(sent));
    }
    return true;
}

std::optional<DebugCommand> DesignerConnection::Receive() {
    const auto record = Read(DebugCommand::size, std::nullopt);
    return record ? std::optional(DebugCommand::Decode(*record)) : std::nullopt;
}

bool DesignerConnection::Send(const DebugNotification& notification) {
    return Write(notification.Encode());
}
