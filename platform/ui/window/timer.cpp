#include "platform/ui/window/dispatcher.h"
#include "platform/ui/window/window_tree.h"

#include <QTimerEvent>
#include <algorithm>

namespace plat {

void Dispatcher::StartTimer(HWND window, uintptr_t id, int milliseconds) {
    StopTimer(window, id);
    const TimerKey key{window.id, id};
    const int qtTimer = startTimer(std::max(milliseconds, 1));
    timers_[key] = {qtTimer};
    byQtTimer_[qtTimer] = key;
}

void Dispatcher::StopTimer(HWND window, uintptr_t id) {
    const auto found = timers_.find({window.id, id});
    if (found == timers_.end()) return;
    killTimer(found->second.qtTimer);
    byQtTimer_.erase(found->second.qtTimer);
    timers_.erase(found);
}

void Dispatcher::StopTimersOf(HWND window) {
    for (auto next = timers_.lower_bound({window.id, 0});
         next != timers_.end() && next->first.first == window.id;) {
        const uintptr_t id = (next++)->first.second;
        StopTimer(window, id);
    }
}

// The message is posted, because Qt keeps a timer silent while its own event runs, and that may open a
// dialog.
void Dispatcher::timerEvent(QTimerEvent* event) {
    const auto key = byQtTimer_.find(event->timerId());
    if (key == byQtTimer_.end()) return;
    Timer& timer = timers_[key->second];
    if (timer.isWaiting) return;
    timer.isWaiting = true;
    Post([this, which = key->second, qtTimer = event->timerId()] { RunTimer(which, qtTimer); });
}

void Dispatcher::RunTimer(const TimerKey& key, int qtTimer) {
    const auto found = timers_.find(key);
    if (found == timers_.end() || found->second.qtTimer != qtTimer) return;
    found->second.isWaiting = false;
    SendMessage(HWND{key.first}, WM_TIMER, key.second);
}

void SetTimer(HWND window, uintptr_t id, int milliseconds) {
    Dispatcher* dispatcher = Dispatcher::Get();
    if (dispatcher && FindWindow(window)) dispatcher->StartTimer(window, id, milliseconds);
}

void KillTimer(HWND window, uintptr_t id) {
    if (Dispatcher* dispatcher = Dispatcher::Get()) dispatcher->StopTimer(window, id);
}

void KillTimersOf(HWND window) {
    if (Dispatcher* dispatcher = Dispatcher::Get()) dispatcher->StopTimersOf(window);
}

} // namespace plat
