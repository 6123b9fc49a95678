#include "device/shell/script_activity.h"

#include "engine/vm/context/ozr_context.h"

using namespace std::chrono_literals;

void ScriptActivity::Attach(OzrContext* context, std::function<bool()> isShellIdle) {
    context_ = context;
    isShellIdle_ = std::move(isShellIdle);
}

void ScriptActivity::Notice(const ShellMessage& message) {
    if (message.kind != ShellMessageKind::Status) return;
    const auto& status = static_cast<const ShellStatus&>(message);
    if (status.status != ShellStatus::Script) return;
    const bool begins = status.phase == ShellStatus::Begin;
    since_ = begins ? Clock::now() : Clock::time_point();
    scripts_ += begins;
    isUsersView_ = plat::UsersWork::IsNow();
}

// When several scripts have changed what shows, the newest counts.
plat::UsersWork::Cause ScriptActivity::CauseOfViews() const {
    return isUsersView_ ? plat::UsersWork::NewCause() : plat::UsersWork::Cause();
}

// One that comes when all is done also causes what shows next without a script, such as the line that an
// arrow key has chosen. A letter of a code can come while what a timer has changed waits for the code's end.
void ScriptActivity::OnInput() {
    if (IsSettled()) isUsersView_ = true;
}

void ScriptActivity::OnAnswered() {
    if (IsInScript()) since_ = Clock::now();
}

bool ScriptActivity::IsBusy() const {
    const Clock::time_point since = since_;
    return since != Clock::time_point() && Clock::now() - since > patience;
}

bool ScriptActivity::IsSettled() const {
    return !isShellIdle_ || isShellIdle_();
}

bool ScriptActivity::AwaitSettled() const {
    const OzrVm* vm = context_ ? context_->Vm() : nullptr;
    return (!vm || vm->WaitIdle(1ms)) && IsSettled();
}
