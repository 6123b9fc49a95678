#include "tools/shell/console_shell.h"

#include "engine/classes/file_messages.h"
#include "engine/io/mount_memory.h"
#include "engine/net/package_loader.h"

bool ConsoleShell::PostShellMessage(std::unique_ptr<ShellMessage> message) {
    if (message && message->kind == ShellMessageKind::Status) return true; // nobody to show it to
    const std::lock_guard guard(mutex_);
    messages_.push_back(std::move(message));
    changed_.notify_one();
    return true;
}

void ConsoleShell::WaitForRun(OzrRun& run) {
    run.WhenOver([this] { PostShellMessage(nullptr); });
    ServeUntil([&run] { return run.IsOver(); });
}

void ConsoleShell::ServeUntil(const std::function<bool()>& isOver) {
    for (;;) {
        std::unique_ptr<ShellMessage> message;
        {
            std::unique_lock guard(mutex_);
            if (messages_.empty() && isOver()) return;
            changed_.wait(guard, [this] { return !messages_.empty(); });
            message = std::move(messages_.front());
            messages_.pop_front();
        }
        if (message) Handle(std::move(message));
    }
}

void ConsoleShell::Handle(std::unique_ptr<ShellMessage> message) {
    switch (message->kind) {
    case ShellMessageKind::Error: onError(static_cast<const ShellError&>(*message)); break;
    case ShellMessageKind::Sync: hasSynced_ |= context->SyncViews(); break;
    case ShellMessageKind::Call: static_cast<const ShellCall&>(*message).function(); break;
    case ShellMessageKind::MountConfirm: {
        // There is nobody to ask, but the settings may allow it.
        const bool isAllowed = IsListedForMounts(static_cast<const ShellMountConfirm&>(*message).folder);
        isAllowed ? OzrShell::Answer(std::move(message)) : Refuse(std::move(message));
        break;
    }
    default: Refuse(std::move(message));
    }
}

void ConsoleShell::Attach(OzrContext& served) {
    context = &served;
    OzrPackageLoader::Of(served)->background.onIdle = [this] { PostShellMessage(nullptr); };
}

// A run begins when the events before it are done, so an empty one tells that.
void ConsoleShell::SettleDown() {
    const BackgroundRequests& background = OzrPackageLoader::Of(*context)->background;
    size_t started;
    do {
        started = background.CountStarted();
        ServeUntil([&] { return !background.IsBusy() || !context->IsVmRunning(); });
        if (!context->IsVmRunning()) return;
        hasSynced_ = false;
        OzrData nothing;
        nothing.SetBytecode({});
        WaitForRun(*context->RunCode(nothing, {}));
    } while (hasSynced_ || background.CountStarted() != started);
}
