// The object through which other threads and timers reach the UI thread.
#pragma once

#include "platform/ui/window/message.h"

#include <QObject>
#include <map>

namespace plat {

class Dispatcher : public QObject {
public:
    static Dispatcher* Get(); // UI thread; null when the application has ended

    // Any thread; in the order of the calls. False: there is no application.
    static bool Post(std::function<void()> work);

    // Before a nested loop: Qt would leave there what was posted earlier until something new comes.
    static void WakeNestedLoop() {
        Post([] {});
    }

    void StartTimer(HWND window, uintptr_t id, int milliseconds);
    void StopTimer(HWND window, uintptr_t id);
    void StopTimersOf(HWND window);

    static int Waiting(); // posted and not handled yet

protected:
    bool event(QEvent* event) override;
    void timerEvent(QTimerEvent* event) override;

private:
    struct Timer {
        int qtTimer;
        bool isWaiting = false; // its message is posted
    };
    using TimerKey = std::pair<uint64_t, uintptr_t>;

    void RunTimer(const TimerKey& key, int qtTimer);

    std::map<TimerKey, Timer> timers_;
    std::map<int, TimerKey> byQtTimer_;
};

} // namespace plat
