// Gates that this thread holds, and the nested loops that let go of them.
#include "platform/base/system/users_work.h"
#include "platform/ui/window/dispatcher.h"
#include "platform/ui/window/input_guard.h"
#include "platform/ui/window/testinput.h"
#include "platform/ui/window/window_tree.h"
#include "platform/ui/window/window_widget.h"

#include <QApplication>
#include <QDialog>
#include <QPointer>
#include <QTimer>
#include <QWindow>
#include <algorithm>
#include <deque>
#include <optional>

namespace plat {

namespace {

constexpr int gateWaitMs = 20;

std::vector<GatePass*> heldPasses;
std::vector<QPointer<QWidget>> modals; // the newest last
bool isEnding = false;
int nestedLoops = 0;
std::deque<std::function<void(QWidget*)>> answers; // of a test

// A pop-up list has no gate of its own: its owner's counts.
std::shared_ptr<void> AskGate(HWND top) {
    for (WindowPtr window = FindWindow(top); window; window = FindWindow(window->owner)) {
        if (window->host && window->host->IsPainting()) break; // by somebody who holds it
        if (window->host && window->host->gate) {
            const PaintGate gate = window->host->gate; // it may be replaced while it runs
            return gate();
        }
    }
    return std::make_shared<char>();
}

// Some turns of the event loop later, as a person does: by then the other windows know that they are
// inactive.
void AnswerWhenShown(const QPointer<QWidget>& modal, const std::function<void(QWidget*)>& answer,
                     int turns = 3) {
    constexpr int lookAgainMs = 2;
    QTimer::singleShot(lookAgainMs, qApp, [=] {
        if (!modal) return answers.push_front(answer); // it has closed by itself: the next one
        if (modal->isVisible() && turns == 0) {
            answer(modal);
        } else {
            AnswerWhenShown(modal, answer, std::max(turns - modal->isVisible(), 0));
        }
    });
}

// What an open dialog asks stands above that, and not only above the window behind.
QWindow* WindowBelow(HWND owner) {
    for (auto modal = modals.rbegin(); modal != modals.rend(); ++modal) {
        if (*modal && (*modal)->isVisible() && qobject_cast<QDialog*>(*modal))
            return (*modal)->windowHandle();
    }
    const QWidget* host = HostWidget(owner);
    return host ? host->window()->windowHandle() : nullptr;
}

void CloseWidget(QWidget& widget) {
    if (auto* dialog = qobject_cast<QDialog*>(&widget)) {
        dialog->reject();
    } else {
        widget.close();
    }
}

// A dialog that goes after it has returned the keyboard tells the input method that no field has it, and what
// is typed then would come as plain letters.
void TellInputMethod() {
    if (QWindow* window = QGuiApplication::focusWindow())
        Q_EMIT window->focusObjectChanged(window->focusObject());
}

} // namespace

GatePass::GatePass(HWND topLevel) : top_(topLevel), token_(AskGate(topLevel)) {
    heldPasses.push_back(this);
}
GatePass::~GatePass() {
    std::erase(heldPasses, this);
}

GatesOpen::GatesOpen() {
    nestedLoops++;
    Dispatcher::WakeNestedLoop();
    passes_.swap(heldPasses);
    for (auto pass = passes_.rbegin(); pass != passes_.rend(); ++pass) (*pass)->token_.reset();
}

GatesOpen::~GatesOpen() {
    for (GatePass* pass : passes_) {
        // Whoever holds the gate may itself wait for this thread, so events go on.
        while (!(pass->token_ = AskGate(pass->top_)) && !isEnding) {
            QCoreApplication::processEvents(QEventLoop::AllEvents, gateWaitMs);
        }
    }
    heldPasses.insert(heldPasses.begin(), passes_.begin(), passes_.end());
    nestedLoops--;
}

struct ModalScope::Held {
    QPointer<QWidget> modal;
    GatesOpen open;
    std::optional<UsersWork> loop; // what comes there is not caused by whoever has opened the box
};

ModalScope::ModalScope(QWidget* modal) : held_(std::make_unique<Held>()) {
    ReleaseCapture();
    InterruptInput(true);
    held_->modal = modal;
    held_->loop.emplace(false);
    modals.emplace_back(modal);
    if (isEnding) QTimer::singleShot(0, modal, [modal] { CloseWidget(*modal); });
    if (!answers.empty()) {
        AnswerWhenShown(modal, answers.front());
        answers.pop_front();
    }
}

ModalScope::~ModalScope() {
    ResumeInput(true);
    modals.pop_back();
    if (modals.empty()) isEnding = false;
}

void OnNextModal(std::function<void(QWidget*)> answer) {
    answers.push_back(std::move(answer));
}

int RunModal(QDialog& dialog, HWND owner) {
    // Above that window, but not owned by it: it may go while the dialog is open.
    const QPointer<QWindow> below = WindowBelow(owner), active = QGuiApplication::focusWindow();
    if (below) {
        dialog.winId();
        dialog.windowHandle()->setTransientParent(below);
    }
    const ModalScope scope(&dialog);
    dialog.setWindowModality(Qt::ApplicationModal);
    // Its children go after it.
    QObject::connect(&dialog, &QObject::destroyed, qApp, TellInputMethod, Qt::QueuedConnection);
    const int answer = dialog.exec();
    // Without a window manager nobody else does. Behind another dialog, none is active yet.
    if (QWindow* heir = active ? active : below; heir && heir->isVisible()) heir->requestActivate();
    return answer;
}

void CloseModals() {
    isEnding = true;
    for (auto modal = modals.rbegin(); modal != modals.rend(); ++modal) {
        if (*modal) CloseWidget(**modal);
    }
}

bool LeaveNestedLoops() {
    if (!modals.empty()) CloseModals();
    return nestedLoops > 0;
}

bool IsBlockedByModal(const QWidget& widget) {
    if (modals.empty() || !modals.back()) return false;
    if (!modals.back()->isVisible()) return false; // it is on its way back to who has opened it
    for (const QWidget* w = &widget; w; w = w->parentWidget()) {
        if (w == modals.back()) return false;
    }
    return true;
}

} // namespace plat
