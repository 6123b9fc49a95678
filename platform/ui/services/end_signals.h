// SIGTERM, SIGINT and SIGHUP, as a call in the event loop. A second one of a kind ends the program at once.
#pragma once

#include <QSocketNotifier>

#include <functional>

namespace plat {

class EndSignals {
public:
    explicit EndSignals(std::function<void()> onSignal);

private:
    QSocketNotifier notifier_;
};

} // namespace plat
