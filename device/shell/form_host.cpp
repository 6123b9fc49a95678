#include "device/shell/form_host.h"

#include "device/shell/key_queue.h"
#include "device/shell/script_questions.h"
#include "device/shell/script_timers.h"
#include "engine/vm/context/ozr_context.h"
#include "platform/base/system/users_work.h"
#include "platform/ui/window/input.h"

FormHost::FormHost()
    : keys_(std::make_unique<KeyQueue>(activity_)), timers_(std::make_unique<ScriptTimers>(activity_)) {
    keys_->onCursorFree = [this] {
        if (!showsWaitCursor)
            plat::SetCursor(usesMouse ? plat::LoadCursor(plat::CursorKind::Arrow) : nullptr);
    };
}

FormHost::~FormHost() {
    Detach();
}

void FormHost::Attach(OzrContext& context, plat::HWND view, std::function<bool()> isShellIdle) {
    view_ = view;
    activity_.Attach(&context, std::move(isShellIdle));
    keys_->Attach(&context);
    timers_->Attach(&context);
    plat::SetInputGuard(view, keys_.get());
}

void FormHost::Detach() {
    plat::SetInputGuard(std::exchange(view_, {}), nullptr);
    activity_.Attach(nullptr, {});
    keys_->Attach(nullptr);
    timers_->Attach(nullptr);
}

bool FormHost::HoldsUnasked() {
    return keys_->HoldsUnasked();
}

void FormHost::Show(ShellMessageBox& box) {
    const BoxKeys::Question question(keys_->Boxes());
    ShowMessageBox(box, Owner());
}

void FormHost::Show(ShellPopup& menu) {
    const BoxKeys::Question question(keys_->Boxes());
    RunPopupMenu(menu, Owner());
}

void FormHost::SetTimer(ShellTimer& request) {
    timers_->Set(std::move(request.object), request.tenths);
}

void FormHost::OnViewsFollowing() {
    keys_->OnViewsFollowing();
}

void FormHost::OnMachineEnded() {
    timers_->Clear();
    showsWaitCursor = false;
}

void FormHost::OnAnswering(const ShellMessage& message) {
    if (!message.waiting) return;
    activity_.OnAnswered();
    plat::UsersWork::GoOnFor(plat::UsersWork::NewCause());
}

// A question stands above the dialog in which the user works.
plat::HWND FormHost::Owner() const {
    return plat::GetFocus() ? plat::GetTopLevel(plat::GetFocus()) : view_;
}

bool FormHost::MayPress(const void* what, plat::HWND button) {
    if (!keys_->MayPress(what, button)) return false;
    pressed = what;
    return true;
}

void FormHost::OnPlaceTaken() {
    keys_->OnPlaceTaken();
}

bool FormHost::IsCodeUnderWay() const {
    return keys_->IsCodeUnderWay();
}

plat::HWND FormHost::PlaceOfKeys() const {
    return keys_->Place();
}

void FormHost::SetSipMode(int mode) {
    if (onSipMode) onSipMode(mode);
}
