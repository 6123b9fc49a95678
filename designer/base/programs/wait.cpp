#include "designer/base/programs/wait.h"

#include "designer/base/services.h"
#include "designer/base/texts/texts.h"

#include <QApplication>
#include <QBoxLayout>
#include <QDialog>
#include <QDialogButtonBox>
#include <QElapsedTimer>
#include <QKeyEvent>
#include <QLabel>
#include <QPointer>
#include <QProgressBar>
#include <QPushButton>
#include <QTimer>
#include <QWindow>
#include <memory>
#include <optional>
#include <utility>

namespace {

constexpr int firstLookMs = 1, laterLookMs = 20, shortWaitMs = 100;

int depth = 0;
std::vector<std::pair<QPointer<QObject>, std::function<void()>>> putOff;

void RunPutOffCalls() {
    for (auto& [owner, call] : std::exchange(putOff, {})) {
        if (owner) CallWhenNotWaiting(*owner, std::move(call));
    }
}

// It is not modal: Qt would throw away the input that has to be kept.
class CancelWindow : public QDialog {
public:
    explicit CancelWindow(const QString& subject) {
        setObjectName("wait");
        setWindowTitle(designerName);
        setAttribute(Qt::WA_ShowWithoutActivating);
        setMinimumWidth(fontMetrics().horizontalAdvance('x') * 48);
        const bool isLoading = subject.contains("://");
        auto* label = new QLabel(Tr(isLoading ? "wait.loading" : "wait.running", subject));
        label->setTextFormat(Qt::PlainText);
        auto* progress = new QProgressBar;
        progress->setRange(0, 0);
        auto* buttons = new QDialogButtonBox(QDialogButtonBox::Cancel);
        buttons->button(QDialogButtonBox::Cancel)->setFocusPolicy(Qt::NoFocus); // a typed blank is no answer
        buttons->button(QDialogButtonBox::Cancel)->setAutoDefault(false);
        connect(buttons, &QDialogButtonBox::rejected, this, &QDialog::reject);
        auto* column = new QVBoxLayout(this);
        column->addWidget(label);
        column->addWidget(progress);
        column->addWidget(buttons);
    }

    void ShowAbove(QWindow* window) {
        winId();
        if (window) windowHandle()->setTransientParent(window);
        if (QApplication::activeModalWidget()) setWindowModality(Qt::ApplicationModal); // or it gets no click
        show();
    }
};

// Stands between the user and all windows while a wait lasts.
class InputGate : public QObject {
public:
    explicit InputGate(const WaitOptions& options)
        : options_(options), front_(QGuiApplication::focusWindow()) {
        ++depth;
        qApp->installEventFilter(this);
    }

    ~InputGate() override {
        qApp->removeEventFilter(this);
        for (auto& [window, event] : kept_) {
            if (window) QCoreApplication::postEvent(window, event.release());
        }
        if (--depth == 0 && !putOff.empty()) QTimer::singleShot(0, qApp, RunPutOffCalls);
    }

    bool IsCancelled() const { return isCancelled_; }

    void OfferCancel() {
        if (window_) return;
        window_ = std::make_unique<CancelWindow>(options_.subject);
        connect(window_.get(), &QDialog::rejected, this, [this] { isCancelled_ = true; });
        window_->ShowAbove(front_);
    }

protected:
    bool eventFilter(QObject* receiver, QEvent* event) override {
        if (!event->isInputEvent() && event->type() != QEvent::Close && event->type() != QEvent::Drop)
            return false;
        if (IsForDialogAbove(receiver)) return false;
        if (event->type() == QEvent::ShortcutOverride) return event->accept(), true;
        auto* window = qobject_cast<QWindow*>(receiver);
        if (!window) return false;
        switch (event->type()) {
        case QEvent::Close:
        case QEvent::Drop: return event->ignore(), true;
        case QEvent::KeyPress:
            if (window_ && static_cast<QKeyEvent*>(event)->key() == Qt::Key_Escape)
                return isCancelled_ = true;
            return Hold(*window, *event);
        case QEvent::KeyRelease:
        case QEvent::MouseButtonRelease: return options_.keepsInput && Hold(*window, *event);
        case QEvent::MouseButtonPress:
        case QEvent::MouseButtonDblClick:
        case QEvent::ContextMenu:
        case QEvent::Wheel: return Hold(*window, *event);
        default: return false;
        }
    }

private:
    // The window with Cancel, and a message that has appeared meanwhile, stay alive.
    bool IsForDialogAbove(QObject* receiver) const {
        const auto* widget = qobject_cast<QWidget*>(receiver);
        const QObject* window = widget ? widget->window()->windowHandle() : receiver;
        const QWidget* modal = QApplication::activeModalWidget();
        return (window_ && window == window_->windowHandle()) ||
               (modal && modal != modalBelow_ && window == modal->windowHandle());
    }

    bool Hold(QWindow& window, const QEvent& event) {
        if (options_.keepsInput) kept_.emplace_back(&window, event.clone());
        return true;
    }

    const WaitOptions& options_;
    const QPointer<QWindow> front_;
    const QPointer<QWidget> modalBelow_ = QApplication::activeModalWidget();
    std::unique_ptr<CancelWindow> window_;
    std::vector<std::pair<QPointer<QWindow>, std::unique_ptr<QEvent>>> kept_;
    bool isCancelled_ = false;
};

} // namespace

bool WaitUntil(const std::function<bool()>& isDone, const WaitOptions& options) {
    if (isDone()) return true;
    InputGate gate(options);
    std::optional<WaitCursor> cursor;
    QElapsedTimer clock;
    clock.start();
    QTimer wakeUp;
    wakeUp.start(firstLookMs);
    while (!isDone()) {
        if (gate.IsCancelled()) return false;
        if (!cursor && clock.hasExpired(shortWaitMs)) {
            cursor.emplace();
            wakeUp.start(laterLookMs);
        }
        const bool isLong = clock.elapsed() >= options.cancelAfter.count();
        if (isLong) gate.OfferCancel();
        QEventLoop::ProcessEventsFlags flags = QEventLoop::WaitForMoreEvents;
        flags.setFlag(QEventLoop::ExcludeUserInputEvents, options.keepsInput && !isLong);
        QCoreApplication::processEvents(flags);
    }
    return true;
}

bool IsWaiting() {
    return depth > 0;
}

void CallWhenNotWaiting(QObject& owner, std::function<void()> call) {
    if (IsWaiting()) {
        putOff.emplace_back(&owner, std::move(call));
    } else {
        call();
    }
}

WaitCursor::WaitCursor() {
    QApplication::setOverrideCursor(Qt::WaitCursor);
}

WaitCursor::~WaitCursor() {
    QApplication::restoreOverrideCursor();
}
