#include "device/program/close_question.h"

#include "device/shell/device_shell.h"
#include "engine/display/object/root_members.h"
#include "platform/ui/services/boxes.h"

using namespace std::chrono_literals;

namespace {

bool GivesUp(const DeviceShell& shell) {
    return plat::MessageBox(shell.PlaceForDialogs().owner, shell.Texts()(Say::NoAnswer).toStdU16String(),
                            u"yoxbrowser",
                            plat::MB_YESNO | plat::MB_ICONQUESTION | plat::MB_DEFBUTTON2) == plat::IDYES;
}

} // namespace

bool CloseQuestion::Ask(DeviceShell& shell, OzrContext& context) {
    if (IsOverdue()) return !GivesUp(shell);
    shell.FinishInput();
    if (!shell.RaiseRootEvent(RootEvent::Close)) return false;
    if (IsOpen()) return true;
    Begin();
    context.Events().PushMark([question = oldest_] { question->isAnswered = true; });
    context.Vm()->Wake();
    return true;
}

// What its handlers post comes before the second mark.
bool CloseQuestion::FinishEntry(DeviceShell& shell, OzrContext& context, std::function<void()> next) {
    if (IsOverdue()) return !GivesUp(shell);
    const bool hasEntry = context.IsVmRunning() && shell.FinishInput();
    if (!hasEntry && !IsOpen()) return false;
    if (!IsOpen()) Begin();
    const auto goOn = [&shell, next = std::move(next), question = oldest_, wish = ++oldest_->wishes] {
        shell.Post([next, question, wish] {
            if (wish != question->wishes) return; // the user has wished for something else since
            question->isAnswered = true;
            next();
        });
    };
    context.Events().PushMark([&context, goOn] { context.Events().PushMark(goOn); });
    context.Vm()->Wake();
    return true;
}

bool CloseQuestion::IsOverdue() const {
    constexpr std::chrono::milliseconds patience = 3s;
    return IsOpen() && oldest_->age.hasExpired(patience.count());
}

void CloseQuestion::Begin() {
    oldest_ = std::make_shared<Question>();
    oldest_->age = sinceWish;
}
