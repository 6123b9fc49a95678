// SIGTERM and SIGINT, as a call in the event loop. A second one of a kind ends the program at once.
#pragma once

#include <QSocketNotifier>

#include <functional>

class EndSignals {
public:
    explicit EndSignals(std::function<void()> onSignal);

private:
    QSocketNotifier notifier_;
};
