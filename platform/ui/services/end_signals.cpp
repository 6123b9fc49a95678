#include "platform/ui/services/end_signals.h"

#include <sys/eventfd.h>

#include <csignal>

namespace plat {

namespace {

int Counter() {
    static const int descriptor = eventfd(0, EFD_CLOEXEC | EFD_NONBLOCK);
    return descriptor;
}

void Count(int) {
    const int before = errno;
    eventfd_write(Counter(), 1);
    errno = before;
}

} // namespace

EndSignals::EndSignals(std::function<void()> onSignal) : notifier_(Counter(), QSocketNotifier::Read) {
    QObject::connect(&notifier_, &QSocketNotifier::activated, [onSignal = std::move(onSignal)] {
        eventfd_t count;
        eventfd_read(Counter(), &count);
        onSignal();
    });
    struct sigaction action{};
    action.sa_handler = Count;
    action.sa_flags = static_cast<int>(SA_RESTART | SA_RESETHAND);
    for (const int number : {SIGTERM, SIGINT}) sigaction(number, &action, nullptr);
    struct sigaction atHangUp{};
    sigaction(SIGHUP, nullptr, &atHangUp);
    // Whoever started the program with nohup wants it to go on.
    if (atHangUp.sa_handler != SIG_IGN) sigaction(SIGHUP, &action, nullptr);
}

} // namespace plat
