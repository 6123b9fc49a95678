// Carries out the messages of scripts, on the user-interface thread.
#include "device/dialogs/questions.h"
#include "device/frame/input_panel.h"
#include "device/frame/main_frame.h"
#include "device/root/ozr_root_wnd.h"
#include "device/shell/device_shell.h"
#include "device/shell/early_views.h"
#include "engine/classes/files/file_messages.h"
#include "engine/net/http/shell_password.h"
#include "platform/base/system/users_work.h"
#include "platform/ui/window/host.h"

using namespace std::chrono_literals;

namespace {

template <class Message>
Message& As(const std::unique_ptr<ShellMessage>& message) {
    return static_cast<Message&>(*message);
}

unsigned ActivityOf(int status) {
    switch (status) {
    case ShellStatus::Machine: return Activity::Running;
    case ShellStatus::Request: return Activity::Communicating;
    case ShellStatus::LocalData: return Activity::UsingCache;
    case ShellStatus::Compilation: return Activity::Compiling;
    case ShellStatus::Script: return Activity::InScript;
    default: return 0;
    }
}

} // namespace

// A dialog runs a loop of its own, in which further messages are carried out. When the application has been
// left meanwhile, its answer finds nobody.
void DeviceShell::Execute(std::unique_ptr<ShellMessage> message) {
    using enum ShellMessageKind;
    if (isLeaving_ || message->generation != context_->Generation()) return;
    switch (message->kind) {
    case Sync: SyncViews(); break;
    case Status: OnStatus(As<ShellStatus>(message)); break;
    case Call: As<ShellCall>(message).function(); break;
    case MessageBox: forms_.Show(As<ShellMessageBox>(message)); break;
    case Popup: forms_.Show(As<ShellPopup>(message)); break;
    case Timer: forms_.SetTimer(As<ShellTimer>(message)); break;
    case Error: listener_.OnFatalError(As<ShellError>(message)); break;
    case OpenUrl: listener_.OpenUrl(As<ShellOpenUrl>(message)); break;
    case CacheSetup: listener_.SetUpCache(); break;
    case Password: {
        auto& question = As<ShellPasswd>(message);
        (question.certificates.empty() ? RunSignInDialog : RunCertificateDialog)(PlaceForDialogs(), question);
        break;
    }
    case FileSelection: ShowFileDialog(PlaceForDialogs(), As<ShellFileSelectionBox>(message)); break;
    case ExecConfirm: RunConfirmDialog(PlaceForDialogs(), As<ShellExecConfirm>(message)); break;
    case MountConfirm: RunMountConfirm(PlaceForDialogs(), As<ShellMountConfirm>(message)); break;
    case Watch: return watches_.Add(std::unique_ptr<ShellWatch>(static_cast<ShellWatch*>(message.release())));
    default: return Refuse(std::move(message));
    }
    AnswerScript(std::move(message));
}

void DeviceShell::AnswerScript(std::unique_ptr<ShellMessage> message) {
    forms_.OnAnswering(*message);
    Answer(std::move(message)); // if somebody waits for it
}

// It hardly waits for a script: a tap that comes meanwhile would go to what that shows next. Painted before
// the lock goes back, so that a busy script cannot hide what it has changed.
void DeviceShell::SyncViews() {
    std::shared_ptr<void> pass = OpenGate(5ms);
    if (!pass) return context_->RequestSync();
    forms_.OnViewsFollowing();
    auto* root = static_cast<OzrRootWnd*>(context_->Root());
    if (!root) return;
    root->FollowView();
    hearsClose_ = root->HearsClose();
    if (context_->SyncViews()) records_.RestoreFocus();
    PaintWindows();
    if (context_->Root()) return;
    pass.reset();
    listener_.End(); // an application that deletes its root has ended
}

std::optional<bool> DeviceShell::CallHostMethod(OzrObject& object, int method, std::span<OzrData>, OzrData&) {
    const OzrMethodEntry* syncObject = object.Class().FindMethod("syncObject");
    if (!syncObject || syncObject->id != method) return {};
    bool isDone = false;
    return context_->CallInterface([&] { isDone = SyncViewsForScript(); }) && isDone;
}

// The script that asks for it waits, and has let go of the lock.
bool DeviceShell::SyncViewsForScript() {
    const OzrContext::Locked locked(*context_);
    if (!SyncViewsEarly(*context_->Root())) return false;
    PaintWindows();
    return true;
}

void DeviceShell::PaintWindows() {
    for (const plat::HWND window : std::vector(records_.Windows())) plat::PaintNow(window);
}

void DeviceShell::OnStatus(const ShellStatus& status) {
    const bool goesOn = status.phase != ShellStatus::End;
    activity_ = goesOn ? activity_ | ActivityOf(status.status) : activity_ & ~ActivityOf(status.status);
    if (status.status == ShellStatus::Machine && !goesOn) OnMachineEnded();
    if (status.status == ShellStatus::Request) {
        constexpr int longest = 20 * 24 * 3600; // that a timer can count
        const int seconds = std::min<int>(state.httpTimeout, longest);
        requestClock_.stop();
        if (goesOn && seconds > 0) requestClock_.start(std::chrono::seconds(seconds));
    }
    frame_.SetActivity(activity_);
}

void DeviceShell::OnMachineEnded() {
    activity_ = 0;
    requestClock_.stop();
    watches_.Clear();
    forms_.OnMachineEnded();
    panel_->FreeSipExtensions();
}
