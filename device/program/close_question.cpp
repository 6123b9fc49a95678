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
    constexpr std::chrono::milliseconds patience = 3s;
    if (IsOpen() && oldest_->age.hasExpired(patience.count())) return !GivesUp(shell);
    shell.FinishInput();
    if (!shell.RaiseRootEvent(RootEvent::Close)) return false;
    if (IsOpen()) return true;
    oldest_ = std::make_shared<Question>();
    oldest_->age.start();
    context.Events().PushMark([question = oldest_] { question->isAnswered = true; });
    context.Vm()->Wake();
    return true;
}
