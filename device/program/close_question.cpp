#include "device/program/close_question.h"

#include "device/shell/device_shell.h"
#include "engine/display/object/root_members.h"
#include "platform/ui/services/boxes.h"
#include "platform/ui/window/input_guard.h"

#include <QApplication>

using namespace std::chrono_literals;

namespace {

constexpr int patience = 3000;

bool GivesUp(const DeviceShell& shell) {
    return plat::MessageBox(shell.PlaceForDialogs().owner, shell.Texts()(Say::NoAnswer).toStdU16String(),
                            u"yoxbrowser",
                            plat::MB_YESNO | plat::MB_ICONQUESTION | plat::MB_DEFBUTTON2) == plat::IDYES;
}

} // namespace

void CloseQuestion::AfterInput(std::function<void()> wish) {
    if (!wish_ && !IsOpen()) sinceWish_.start(), sinceWork_.start();
    wish_ = std::move(wish);
    const bool isAsked = QApplication::activeModalWidget() || QApplication::activePopupWidget();
    LookAtInput(isAsked || IsOpen() || context_.HasDebugger());
}

// A box that opens meanwhile has its time. What a timer or the script does by itself holds nobody up for
// longer than a moment.
void CloseQuestion::LookAtInput(bool isLate) {
    const bool isAsked = !isLate && QApplication::activeModalWidget();
    if (isAsked) sinceWish_.start();
    if (isAsked || shell_.Forms().CauseOfViews()) sinceWork_.start();
    isLate |= sinceWish_.hasExpired(patience) || sinceWork_.hasExpired(1000) || shell_.IsLeaving();
    if (!isLate && (isAsked || !shell_.IsIdle() || plat::IsInputWaiting())) return look_.start(5ms);
    look_.stop();
    const plat::UsersWork work(true);
    std::exchange(wish_, nullptr)();
}

bool CloseQuestion::Ask() {
    if (IsOverdue()) return !GivesUp(shell_);
    shell_.FinishInput();
    if (!shell_.RaiseRootEvent(RootEvent::Close)) return false;
    if (IsOpen()) return true;
    oldest_ = std::make_shared<Question>();
    context_.Events().PushMark([question = oldest_] { question->isAnswered = true; });
    context_.Vm()->Wake();
    return true;
}

// What its handlers post comes before the second mark.
void CloseQuestion::FinishEntry(std::function<void()> next) {
    const bool isOver = shell_.IsLeaving() || !context_.IsVmRunning();
    if (!isOver && IsOverdue()) return GivesUp(shell_) ? next() : void();
    if (isOver || (!shell_.FinishInput() && !IsOpen())) return next();
    if (!IsOpen()) oldest_ = std::make_shared<Question>();
    const auto goOn = [this, next = std::move(next), question = oldest_, wish = ++oldest_->wishes] {
        shell_.Post([next, question, wish] {
            if (wish != question->wishes) return; // the user has wished for something else since
            question->isAnswered = true;
            next();
        });
    };
    context_.Events().PushMark([this, goOn] { context_.Events().PushMark(goOn); });
    context_.Vm()->Wake();
}

bool CloseQuestion::IsOverdue() const {
    return IsOpen() && sinceWish_.hasExpired(patience);
}
