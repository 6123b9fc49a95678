#include "platform/base/system/stop_signal.h"

#include <poll.h>
#include <sys/eventfd.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <system_error>

namespace plat {

StopSignal::StopSignal() : descriptor_(eventfd(0, EFD_CLOEXEC | EFD_NONBLOCK)) {
    if (descriptor_ < 0) throw std::system_error(errno, std::generic_category(), "eventfd");
}

StopSignal::~StopSignal() {
    close(descriptor_);
}

void StopSignal::Set() {
    eventfd_write(descriptor_, 1);
}

void StopSignal::Reset() {
    eventfd_t count;
    eventfd_read(descriptor_, &count);
}

bool StopSignal::IsSet() const {
    return WaitFor(std::chrono::milliseconds(0));
}

bool StopSignal::WaitFor(std::chrono::milliseconds time) const {
    const auto end = std::chrono::steady_clock::now() + time;
    for (;;) {
        const auto left =
            std::chrono::ceil<std::chrono::milliseconds>(end - std::chrono::steady_clock::now());
        pollfd watched{descriptor_, POLLIN, 0};
        const int ready = poll(&watched, 1, static_cast<int>(std::max<int64_t>(left.count(), 0)));
        if (ready > 0) return true;
        if (ready == 0 || errno != EINTR) return false;
    }
}

} // namespace plat
