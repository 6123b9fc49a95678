#include "engine/net/sockets/ozr_socket.h"

#include "engine/net/http/http_texts.h"
#include "engine/net/sockets/name_lookup.h"
#include "engine/net/sockets/tls.h"
#include "platform/base/system/stop_signal.h"

#include <arpa/inet.h>
#include <netdb.h>
#include <netinet/in.h>
#include <netinet/tcp.h>
#include <poll.h>

#include <algorithm>
#include <cerrno>
#include <cstring>

namespace {

using Clock = std::chrono::steady_clock;

std::chrono::milliseconds TimeUntil(Clock::time_point end) {
    return std::max(std::chrono::ceil<std::chrono::milliseconds>(end - Clock::now()),
                    std::chrono::milliseconds(0));
}

void SetOption(int descriptor, int level, int option, int value = 1) {
    setsockopt(descriptor, level, option, &value, sizeof value);
}

// A peer that has gone without a word, as after a change of networks, would otherwise be waited for as long
// as one that is busy.
void NoticeSilentPeer(int descriptor) {
    constexpr int seconds = 30, betweenProbes = 10, milliseconds = 1000;
    SetOption(descriptor, IPPROTO_TCP, TCP_USER_TIMEOUT, seconds * milliseconds);
    SetOption(descriptor, SOL_SOCKET, SO_KEEPALIVE);
    SetOption(descriptor, IPPROTO_TCP, TCP_KEEPIDLE, seconds);
    SetOption(descriptor, IPPROTO_TCP, TCP_KEEPINTVL, betweenProbes);
}

IoStep FromSystem(ssize_t result, IoStep::State whenBusy) {
    if (result >= 0) return {IoStep::Done, static_cast<size_t>(result), 0};
    if (errno == EAGAIN || errno == EINTR) return {whenBusy};
    return {IoStep::Failed, 0, socket_error::FromErrno(errno)};
}

sockaddr_in LocalAddress(int descriptor) {
    sockaddr_in address{};
    socklen_t length = sizeof address;
    getsockname(descriptor, reinterpret_cast<sockaddr*>(&address), &length);
    return address;
}

} // namespace

OzrSocket::OzrSocket() = default;

OzrSocket::~OzrSocket() {
    Close();
}

void OzrSocket::StopOn(const plat::StopSignal* first, const plat::StopSignal* second) {
    signals_ = {first, second};
}

bool OzrSocket::Fail(int error) {
    error_ = error;
    return false;
}

bool OzrSocket::WaitUntilReady(short events, Time time) {
    switch (plat::WaitFor(descriptor_.Get(), events, time, {signals_[0], signals_[1]})) {
    case plat::WaitResult::Stopped: return Fail(socket_error::interrupted);
    case plat::WaitResult::TimedOut: return Fail(socket_error::timedOut);
    default: return true;
    }
}

bool OzrSocket::Connect(const std::string& host, int port, std::chrono::milliseconds time) {
    Close();
    if (port < 0 || port > 65535) return Fail(socket_error::badAddress);
    const int realPort = port == 0 ? 80 : port;
    const Clock::time_point end = Clock::now() + time;
    const NameLookup lookup = LookUpHost(host, realPort, time, {signals_[0], signals_[1]});
    if (lookup.error != 0) return Fail(lookup.error);
    for (const HostAddress& address : lookup.addresses) {
        if (ConnectTo(address, TimeUntil(end))) {
            state_ = State::Connected;
            error_ = 0;
            port_ = realPort;
            peer_ = host;
            return true;
        }
        descriptor_.Close();
        if (error_ == socket_error::interrupted || error_ == socket_error::timedOut) return false;
    }
    return false;
}

bool OzrSocket::ConnectTo(const HostAddress& address, std::chrono::milliseconds time) {
    descriptor_ =
        plat::Descriptor(socket(address.socket.ss_family, SOCK_STREAM | SOCK_NONBLOCK | SOCK_CLOEXEC, 0));
    if (!descriptor_) return Fail(socket_error::FromErrno(errno));
    NoticeSilentPeer(descriptor_.Get());
    SetOption(descriptor_.Get(), IPPROTO_TCP, TCP_NODELAY);
    if (connect(descriptor_.Get(), address.Get(), address.length) == 0) return true;
    if (errno != EINPROGRESS && errno != EINTR) return Fail(socket_error::FromErrno(errno));
    if (!WaitUntilReady(POLLOUT, time)) return false;
    int code = 0;
    socklen_t length = sizeof code;
    getsockopt(descriptor_.Get(), SOL_SOCKET, SO_ERROR, &code, &length);
    return code == 0 || Fail(socket_error::FromErrno(code));
}

bool OzrSocket::StartTls(const std::string& host, const TlsTrust& trust, std::chrono::milliseconds time,
                         CertificateDemand demand) {
    // Bytes that came before the handshake were not sent by the server that is about to prove its name.
    if (bufferStart_ < bufferEnd_) return Fail(socket_error::aborted);
    tls_ = std::make_unique<TlsStream>(trust, descriptor_.Get(), host, std::move(demand));
    IoStep step;
    if (!Try([this] { return tls_->Handshake(); }, time, step)) return false;
    return step.state == IoStep::Done || Fail(socket_error::reset);
}

const CertificateDemand* OzrSocket::GetDemand() const {
    return tls_ && tls_->GetDemand().answer ? &tls_->GetDemand() : nullptr;
}

std::string OzrSocket::GetReason() const {
    return tls_ ? tls_->GetReason() : "";
}

bool OzrSocket::Listen(int port, const std::string& address) {
    Close();
    sockaddr_in local{};
    local.sin_family = AF_INET;
    local.sin_port = htons(static_cast<uint16_t>(port));
    if (port < 0 || port > 65535 || inet_pton(AF_INET, address.c_str(), &local.sin_addr) != 1)
        return Fail(socket_error::badAddress);
    descriptor_ = plat::Descriptor(socket(AF_INET, SOCK_STREAM | SOCK_NONBLOCK | SOCK_CLOEXEC, 0));
    if (!descriptor_) return Fail(socket_error::FromErrno(errno));
    // Without this a port stays taken for a minute after its last connection.
    SetOption(descriptor_.Get(), SOL_SOCKET, SO_REUSEADDR);
    if (bind(descriptor_.Get(), reinterpret_cast<const sockaddr*>(&local), sizeof local) != 0 ||
        listen(descriptor_.Get(), SOMAXCONN) != 0) {
        const int code = errno;
        descriptor_.Close();
        return Fail(socket_error::FromErrno(code));
    }
    state_ = State::Listening;
    error_ = 0;
    port_ = ntohs(LocalAddress(descriptor_.Get()).sin_port);
    return true;
}

std::unique_ptr<OzrSocket> OzrSocket::Accept() {
    if (state_ != State::Listening) return Fail(socket_error::invalidArgument), nullptr;
    HostAddress address;
    for (;;) {
        if (!WaitUntilReady(POLLIN, std::nullopt)) return nullptr;
        address.length = sizeof address.socket;
        plat::Descriptor accepted(accept4(descriptor_.Get(), reinterpret_cast<sockaddr*>(&address.socket),
                                          &address.length, SOCK_NONBLOCK | SOCK_CLOEXEC));
        if (accepted) {
            auto made = std::make_unique<OzrSocket>();
            char host[NI_MAXHOST] = "", port[NI_MAXSERV] = "0";
            getnameinfo(address.Get(), address.length, host, sizeof host, port, sizeof port,
                        NI_NUMERICHOST | NI_NUMERICSERV);
            SetOption(accepted.Get(), IPPROTO_TCP, TCP_NODELAY);
            made->descriptor_ = std::move(accepted);
            made->state_ = State::Accepted;
            made->peer_ = host;
            made->port_ = std::stoi(port);
            made->signals_ = signals_;
            return made;
        }
        // A peer that has gone again is no reason to stop listening.
        if (errno != EAGAIN && errno != EINTR && errno != ECONNABORTED)
            return Fail(socket_error::FromErrno(errno)), nullptr;
    }
}

void OzrSocket::Close() {
    if (tls_) tls_->SayGoodbye();
    tls_.reset();
    if (descriptor_) shutdown(descriptor_.Get(), SHUT_RDWR);
    descriptor_.Close();
    state_ = State::Closed;
    error_ = 0;
    bufferStart_ = bufferEnd_ = 0;
}

std::string OzrSocket::GetOwnAddress() const {
    char text[INET_ADDRSTRLEN] = "";
    const sockaddr_in address = LocalAddress(descriptor_.Get());
    inet_ntop(AF_INET, &address.sin_addr, text, sizeof text);
    return text;
}

bool OzrSocket::IsAlive() const {
    if (state_ != State::Connected && state_ != State::Accepted) return false;
    pollfd watched{descriptor_.Get(), POLLIN, 0};
    return poll(&watched, 1, 0) >= 0 && (watched.revents & (POLLERR | POLLNVAL)) == 0;
}

bool OzrSocket::IsQuiet() {
    char byte;
    return descriptor_ && bufferStart_ == bufferEnd_ && ReadOnce(&byte, 1).state == IoStep::NeedsRead;
}

IoStep OzrSocket::ReadOnce(char* bytes, size_t size) {
    if (tls_) return tls_->Read(bytes, size);
    const IoStep step = FromSystem(recv(descriptor_.Get(), bytes, size, 0), IoStep::NeedsRead);
    return step.state == IoStep::Done && step.count == 0 ? IoStep{IoStep::Ended} : step;
}

IoStep OzrSocket::WriteOnce(std::string_view bytes) {
    if (tls_) return tls_->Write(bytes.data(), bytes.size());
    return FromSystem(send(descriptor_.Get(), bytes.data(), bytes.size(), MSG_NOSIGNAL), IoStep::NeedsWrite);
}

// Repeats the move until it is done or the stream has ended.
bool OzrSocket::Try(const std::function<IoStep()>& move, Time time, IoStep& step) {
    if (!descriptor_) return Fail(socket_error::notConnected);
    std::optional<Clock::time_point> end;
    if (time) end = Clock::now() + *time;
    for (;;) {
        step = move();
        if (step.state == IoStep::Done || step.state == IoStep::Ended) return true;
        // A connection on which nobody answers any more has ended; our own time is looked at below.
        if (step.state == IoStep::Failed)
            return Fail(step.error == socket_error::timedOut ? socket_error::reset : step.error);
        const short events = step.state == IoStep::NeedsRead ? POLLIN : POLLOUT;
        if (!WaitUntilReady(events, end ? Time(TimeUntil(*end)) : std::nullopt)) return false;
    }
}

bool OzrSocket::FillBuffer(Time time) {
    IoStep step;
    if (!Try([this] { return ReadOnce(buffer_.data(), buffer_.size()); }, time, step)) return false;
    bufferStart_ = 0;
    bufferEnd_ = step.count;
    return true;
}

bool OzrSocket::ReadLine(std::string& line, Time time, size_t longest) {
    line.clear();
    error_ = 0;
    wasLineCut_ = false;
    for (;;) {
        if (bufferStart_ == bufferEnd_ && !FillBuffer(time)) return false;
        if (bufferStart_ == bufferEnd_)
            return wasLineCut_ = !line.empty(); // the peer has closed the connection
        const char* start = buffer_.data() + bufferStart_;
        const char* bufferEnd = buffer_.data() + bufferEnd_;
        const char* end = std::find(start, bufferEnd, '\n');
        const bool isWhole = end != bufferEnd;
        line.append(start, end);
        bufferStart_ += static_cast<size_t>(end - start) + isWhole;
        if (line.size() > longest) return Fail(http_error::tooLarge);
        if (isWhole) {
            if (line.ends_with('\r')) line.pop_back();
            return true;
        }
    }
}

bool OzrSocket::Receive(char* bytes, size_t size, size_t& count, Time time) {
    count = 0;
    error_ = 0;
    if (bufferStart_ < bufferEnd_) {
        count = std::min(size, bufferEnd_ - bufferStart_);
        std::memcpy(bytes, buffer_.data() + bufferStart_, count);
        bufferStart_ += count;
        return true;
    }
    IoStep step;
    if (!Try([&] { return ReadOnce(bytes, size); }, time, step)) return error_ == socket_error::timedOut;
    count = step.count;
    return true;
}

bool OzrSocket::SendAll(std::string_view bytes, Time time) {
    error_ = 0;
    while (!bytes.empty()) {
        IoStep step;
        if (!Try([&] { return WriteOnce(bytes); }, time, step)) return false;
        if (step.state == IoStep::Ended) return Fail(socket_error::reset);
        bytes.remove_prefix(step.count);
    }
    return true;
}
