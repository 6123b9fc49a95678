#include "platform/ui/window/dispatcher.h"
#include "platform/ui/window/window_tree.h"
#include "platform/ui/window/window_widget.h"

#include <QCoreApplication>
#include <QEvent>
#include <QEventLoop>
#include <QThread>
#include <QTimer>
#include <atomic>
#include <future>
#include <mutex>
#include <utility>

namespace plat {

namespace {

constexpr int mostWaiting = 10000;
const QEvent::Type workType = static_cast<QEvent::Type>(QEvent::registerEventType());

std::atomic<int> waiting{0};
std::atomic<QThread*> uiThread{nullptr};

std::mutex dispatcherLock;
Dispatcher* dispatcher = nullptr;

class WorkEvent : public QEvent {
public:
    explicit WorkEvent(std::function<void()> job) : QEvent(workType), work(std::move(job)) { ++waiting; }
    ~WorkEvent() override { --waiting; }
    std::function<void()> work;
};

void Report(const char* what) {
    qCritical("A window procedure failed: %s", what);
}

} // namespace

static void StartDispatcher() {
    std::lock_guard guard(dispatcherLock);
    uiThread = QThread::currentThread();
    dispatcher = new Dispatcher;
    qAddPostRoutine([] {
        Dispatcher* last = nullptr;
        {
            std::lock_guard ending(dispatcherLock);
            last = std::exchange(dispatcher, nullptr);
        }
        delete last; // threads that still wait for an answer get an exception
    });
}
Q_COREAPP_STARTUP_FUNCTION(StartDispatcher)

Dispatcher* Dispatcher::Get() {
    return dispatcher;
}
int Dispatcher::Waiting() {
    return waiting;
}

bool Dispatcher::Post(std::function<void()> work) {
    std::lock_guard guard(dispatcherLock);
    if (dispatcher) QCoreApplication::postEvent(dispatcher, new WorkEvent(std::move(work)));
    return dispatcher != nullptr;
}

bool Dispatcher::event(QEvent* event) {
    if (event->type() != workType) return QObject::event(event);
    const auto work = std::move(static_cast<WorkEvent*>(event)->work);
    try {
        work();
    } catch (const std::exception& failure) {
        Report(failure.what());
    }
    return true;
}

bool IsUiThread() {
    return QThread::currentThread() == uiThread;
}

void RunOnUiThread(std::function<void()> work) {
    if (IsUiThread()) {
        work();
        return;
    }
    auto task = std::make_shared<std::packaged_task<void()>>(std::move(work));
    std::future<void> done = task->get_future();
    // Only the event owns the task: when it is thrown away, this thread learns it.
    if (!Dispatcher::Post([held = std::move(task)] { (*held)(); })) {
        throw std::runtime_error("there are no windows any more");
    }
    done.get();
}

LRESULT SendMessage(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    if (!IsUiThread()) {
        LRESULT result = 0;
        try {
            RunOnUiThread([&] { result = SendMessage(window, message, wParam, lParam); });
        } catch (const std::exception&) {
            return 0; // the application ended, and with it all windows
        }
        return result;
    }
    const WindowPtr found = FindWindow(window);
    if (!found) return 0;
    // No exception may reach Qt's event loop, nor the middle of a change that sends messages.
    try {
        return CallWindowProc(found->procedure, window, message, wParam, lParam);
    } catch (const std::exception& failure) {
        Report(failure.what());
    } catch (...) {
        Report("unknown exception");
    }
    return 0;
}

bool PostMessage(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    if (!IsWindow(window) || waiting >= mostWaiting) return false;
    return Dispatcher::Post([=] { SendMessage(window, message, wParam, lParam); });
}

void PumpMessages(int milliseconds) {
    const GatesOpen open;
    QEventLoop loop;
    QTimer::singleShot(milliseconds, &loop, &QEventLoop::quit);
    loop.exec();
}

} // namespace plat
