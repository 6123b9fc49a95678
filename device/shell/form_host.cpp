#include "device/shell/form_host.h"

#include "device/shell/key_queue.h"
#include "device/shell/script_questions.h"
#include "device/shell/script_timers.h"
#include "engine/controls/popups/picker_message.h"
#include "engine/vm/context/ozr_context.h"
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
    context_ = &context;
    view_ = view;
    activity_.Attach(context_, std::move(isShellIdle));
    keys_->Attach(context_);
    timers_->Attach(context_);
    plat::SetInputGuard(view, keys_.get());
}

void FormHost::Detach() {
    plat::SetInputGuard(std::exchange(view_, {}), nullptr);
    context_ = nullptr;
    activity_.Attach(nullptr, {});
    keys_->Attach(nullptr);
    timers_->Attach(nullptr);
}

bool FormHost::Execute(ShellMessage& message) {
    if (!context_) return false;
    const bool isCurrent = message.generation == context_->Generation();
    if (const auto* picker = dynamic_cast<PickerMessage*>(&message)) {
        if (isCurrent) picker->run();
        return true;
    }
    switch (message.kind) {
    case ShellMessageKind::MessageBox:
        if (isCurrent) ShowMessageBox(static_cast<ShellMessageBox&>(message), Owner());
        return true;
    case ShellMessageKind::Popup: {
        auto* menu = dynamic_cast<ShellPopup*>(&message);
        if (menu && isCurrent) RunPopupMenu(*menu, Owner());
        return true;
    }
    case ShellMessageKind::Watch: {
        auto* timer = dynamic_cast<ShellTimer*>(&message);
        if (timer && isCurrent) timers_->Set(std::move(timer->object), timer->tenths);
        return timer != nullptr;
    }
    case ShellMessageKind::Sync: keys_->OnViewsFollowing(); return false;
    case ShellMessageKind::Status: {
        const auto& status = static_cast<const ShellStatus&>(message);
        if (status.status == ShellStatus::Machine && status.phase == ShellStatus::End) {
            timers_->Clear();
            showsWaitCursor = false;
        }
        return false;
    }
    default: return false;
    }
}

void FormHost::OnAnswering(const ShellMessage& message) {
    if (message.waiting) activity_.OnAnswered();
}

// A question stands above the dialog in which the user works.
plat::HWND FormHost::Owner() const {
    return plat::GetFocus() ? plat::GetTopLevel(plat::GetFocus()) : view_;
}

void FormHost::OnButtonPressed() {
    keys_->OnButtonPressed();
}

void FormHost::OnRowButtonPushed() {
    keys_->OnRowButtonPushed();
}

void FormHost::SetSipMode(int mode) {
    if (onSipMode) onSipMode(mode);
}
