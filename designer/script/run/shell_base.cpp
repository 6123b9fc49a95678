#include "designer/script/run/shell_base.h"

#include "designer/base/files/encodings.h"
#include "designer/base/programs/wait.h"
#include "engine/vm/context/ozr_run.h"

using namespace std::chrono_literals;

bool ShellBase::PostShellMessage(std::unique_ptr<ShellMessage> message) {
    if (message->waiting) {
        Refuse(std::move(message));
    } else if (Keeps(message->kind)) {
        const std::lock_guard guard(lock_);
        posted_.push_back(std::move(message));
    }
    return true;
}

void ShellBase::DispatchShellMessages() {
    std::unique_lock guard(lock_);
    const auto messages = std::exchange(posted_, {});
    guard.unlock();
    for (const auto& message : messages) {
        if (message->kind == ShellMessageKind::Call)
            static_cast<ShellCall&>(*message).function();
        else if (onError)
            onError(static_cast<const ShellError&>(*message));
    }
}

void ShellBase::WaitForRun(OzrRun& run) {
    constexpr auto unnoticed = 50ms; // most runs end before anybody misses a paint
    const auto isOver = [&] { return DispatchShellMessages(), run.IsOver(); };
    if (!run.WaitFor(unnoticed) &&
        !WaitUntil(isOver, {.subject = subject, .cancelAfter = 1s, .keepsInput = true})) {
        run.Cancel();
        run.WaitFor(0ms);
    }
    DispatchShellMessages();
}

QString ErrorText(const ShellError& error) {
    return FromNarrow(error.package + ' ' + std::to_string(error.code) + ' ' + error.message);
}
