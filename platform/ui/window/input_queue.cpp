#include "platform/ui/window/input_queue.h"

#include "platform/ui/window/window_tree.h"
#include "platform/ui/window/window_widget.h"

#include <QPointer>
#include <QTimer>

namespace plat {

namespace {

constexpr int kGateRetryMs = 10;

std::function<bool(const MSG&)> FilterOf(HWND top) {
    for (WindowPtr window = FindWindow(top); window; window = FindWindow(window->owner)) {
        if (window->host && window->host->filter) return window->host->filter;
    }
    return nullptr;
}

} // namespace

void InputQueue::Take(Input input) {
    const WindowPtr top = FindWindow(host_.Top());
    if (!top || (!input.IsDesktop() && (!IsUsable(*top) || IsBlockedByModal(host_)))) return;
    const QPointer<WindowWidget> alive(&host_);
    if (input.IsMouse() || input.IsKey()) {
        const auto filter = FilterOf(host_.Top()); // held, as it may be replaced while it runs
        if (filter && filter(FirstMessage(host_, input))) return;
        if (!alive) return;
    }
    const bool isDesktop = input.IsDesktop();
    waiting_.push_back(std::move(input));
    if (isDesktop) {
        ComeBackLater(0); // Qt is in the middle of changing windows, which a handler could destroy
    } else if (watcher_) {
        const auto watcher = watcher_;
        watcher(Input(waiting_.back()));
    } else {
        Deliver();
    }
}

// Each input leaves the queue before its handler runs: a nested loop inside the handler goes on with the
// next.
void InputQueue::Deliver() {
    const QPointer<WindowWidget> alive(&host_);
    const WindowWidget::InUse use(host_);
    while (alive && !waiting_.empty() && !watcher_) {
        const GatePass pass(host_.Top());
        if (!pass) {
            std::erase_if(waiting_, [](const Input& input) { return input.kind == Input::Move; });
            if (!waiting_.empty()) ComeBackLater(kGateRetryMs);
            return;
        }
        if (waiting_.empty()) return; // the gate's function ran events
        const Input next = std::move(waiting_.front());
        waiting_.pop_front();
        DispatchInput(host_, next);
    }
}

void InputQueue::ComeBackLater(int milliseconds) {
    if (comesBack_) return;
    comesBack_ = true;
    QTimer::singleShot(milliseconds, &host_, [this] {
        comesBack_ = false;
        Deliver();
    });
}

void InputQueue::HoldBack(std::function<void(const Input&)> watcher) {
    watcher_ = std::move(watcher);
    const std::deque<Input> before = waiting_;
    for (const Input& input : before) watcher_(input);
}

void InputQueue::GoOn() {
    watcher_ = nullptr;
    if (!waiting_.empty())
        ComeBackLater(0); // unless the handler that held it back is itself one of Deliver's
}

} // namespace plat
