#include "platform/base/system/msg_queue.h"

#include "platform/base/system/stop_signal.h"

#include <poll.h>
#include <sys/socket.h>
#include <sys/un.h>
#include <unistd.h>

#include <cerrno>
#include <cstddef>
#include <system_error>

namespace plat {

namespace {

[[noreturn]] void Fail(int code) {
    throw std::system_error(code, std::generic_category(), "message queue");
}

// Names that begin with a zero byte lie in no folder and go with their owner.
std::string SocketName(const std::string& name) {
    return std::string(1, '\0') + "yox-" + std::to_string(getuid()) + '-' + name;
}

struct Address {
    sockaddr_un socket{};
    socklen_t length = 0;

    explicit Address(const std::string& name) {
        socket.sun_family = AF_UNIX;
        length =
            static_cast<socklen_t>(offsetof(sockaddr_un, sun_path) + name.copy(socket.sun_path, longest));
    }
    const sockaddr* Get() const { return reinterpret_cast<const sockaddr*>(&socket); }

    static constexpr size_t longest = sizeof sockaddr_un::sun_path;
};

Descriptor NewSocket() {
    Descriptor made(socket(AF_UNIX, SOCK_SEQPACKET | SOCK_CLOEXEC | SOCK_NONBLOCK, 0));
    if (!made) Fail(errno);
    return made;
}

} // namespace

std::shared_ptr<MsgQueue> MsgQueue::Open(const std::string& name, bool forReading) {
    if (SocketName(name).size() > Address::longest) return nullptr;
    const Address address(SocketName(name));
    std::shared_ptr<MsgQueue> queue(new MsgQueue(forReading));
    // Two sides that open at the same moment may each miss the other once.
    for (int attempt = 0; attempt < 10; ++attempt) {
        Descriptor made = NewSocket();
        if (connect(made.Get(), address.Get(), address.length) == 0) {
            if (!IsSameUser(made.Get())) return nullptr;
            queue->partner_ = std::move(made);
            return queue;
        }
        if (errno != ECONNREFUSED) return nullptr;
        if (bind(made.Get(), address.Get(), address.length) == 0) {
            if (listen(made.Get(), 1) != 0) return nullptr;
            queue->listener_ = std::move(made);
            return queue;
        }
    }
    return nullptr;
}

void MsgQueue::WaitUntilReady(int descriptor, short events, const StopSignal* signal) const {
    if (WaitFor(descriptor, events, std::nullopt, {signal, ownSignal_}) == WaitResult::Stopped)
        Fail(ECANCELED);
}

void MsgQueue::WaitForPartner(const StopSignal* signal) {
    while (!partner_) {
        WaitUntilReady(listener_.Get(), POLLIN, signal);
        partner_ = Descriptor(accept4(listener_.Get(), nullptr, nullptr, SOCK_CLOEXEC | SOCK_NONBLOCK));
        if (partner_ && !IsSameUser(partner_.Get())) partner_.Close();
    }
    listener_.Close();
}

void MsgQueue::Write(std::string_view message, const StopSignal* signal) {
    if (forReading_ || message.empty()) Fail(EINVAL); // an empty message would look like the end
    if (message.size() > longestMessage) Fail(EMSGSIZE);
    WaitForPartner(signal);
    while (send(partner_.Get(), message.data(), message.size(), MSG_NOSIGNAL) < 0) {
        if (errno != EAGAIN && errno != EINTR) Fail(errno);
        WaitUntilReady(partner_.Get(), POLLOUT, signal);
    }
}

std::string MsgQueue::Read(const StopSignal* signal) {
    if (!forReading_) Fail(EINVAL);
    WaitForPartner(signal);
    std::string message(longestMessage, '\0');
    for (;;) {
        const ssize_t length = recv(partner_.Get(), message.data(), message.size(), 0);
        if (length > 0) {
            message.resize(static_cast<size_t>(length));
            return message;
        }
        if (length == 0) Fail(EPIPE);
        if (errno != EAGAIN && errno != EINTR) Fail(errno);
        WaitUntilReady(partner_.Get(), POLLIN, signal);
    }
}

} // namespace plat
