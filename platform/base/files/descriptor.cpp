#include "platform/base/files/descriptor.h"

#include "platform/base/system/stop_signal.h"

#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <climits>
#include <system_error>
#include <vector>

namespace plat {

namespace {

using Clock = std::chrono::steady_clock;

int MillisecondsUntil(std::optional<Clock::time_point> end) {
    if (!end) return -1;
    const auto left = std::chrono::ceil<std::chrono::milliseconds>(*end - Clock::now()).count();
    return static_cast<int>(std::clamp<int64_t>(left, 0, INT_MAX));
}

} // namespace

Descriptor& Descriptor::operator=(Descriptor&& other) noexcept {
    if (this != &other) {
        Close();
        number_ = std::exchange(other.number_, -1);
    }
    return *this;
}

void Descriptor::Close() {
    if (number_ >= 0) close(std::exchange(number_, -1));
}

bool WriteAll(int descriptor, std::string_view bytes) {
    while (!bytes.empty()) {
        const ssize_t written = write(descriptor, bytes.data(), bytes.size());
        if (written >= 0) {
            bytes.remove_prefix(static_cast<size_t>(written));
        } else if (errno == EAGAIN) { // another program has set the stream so
            WaitFor(descriptor, POLLOUT, std::nullopt);
        } else if (errno != EINTR) {
            return false;
        }
    }
    return true;
}

bool IsSameUser(int socket) {
    ucred partner{};
    socklen_t length = sizeof partner;
    return getsockopt(socket, SOL_SOCKET, SO_PEERCRED, &partner, &length) == 0 && partner.uid == getuid();
}

WaitResult WaitFor(int descriptor, short events, std::optional<std::chrono::milliseconds> time,
                   std::initializer_list<const StopSignal*> signals) {
    std::optional<Clock::time_point> end;
    if (time) end = Clock::now() + *time;
    std::vector<pollfd> watched{{descriptor, events, 0}};
    for (const StopSignal* signal : signals)
        if (signal) watched.push_back({signal->Descriptor(), POLLIN, 0});
    for (;;) {
        const int ready = poll(watched.data(), watched.size(), MillisecondsUntil(end));
        if (ready == 0 && end && Clock::now() >= *end) return WaitResult::TimedOut;
        if (ready < 0 && errno != EINTR) throw std::system_error(errno, std::generic_category(), "poll");
        if (ready <= 0) continue;
        const bool stopped =
            std::any_of(watched.begin() + 1, watched.end(), [](const pollfd& p) { return p.revents != 0; });
        return stopped ? WaitResult::Stopped : WaitResult::Ready;
    }
}

} // namespace plat
