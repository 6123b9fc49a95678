#include "tools/console/console_shell.h"

#include "engine/classes/errors/rtm_errors.h"
#include "engine/classes/files/file_messages.h"
#include "engine/core/value/ozr_exception.h"
#include "engine/io/files/mount_memory.h"
#include "engine/net/loader/package_loader.h"
#include "engine/vm/context/start_url.h"
#include "platform/base/files/file_names.h"

bool ConsoleShell::PostShellMessage(std::unique_ptr<ShellMessage> message) {
    if (message && message->kind == ShellMessageKind::Status) { // nobody to show it to
        const auto& status = static_cast<const ShellStatus&>(*message);
        if (status.status != ShellStatus::Machine || status.phase != ShellStatus::End) return true;
        hasEnded = true;
        message.reset();
    }
    const std::lock_guard guard(mutex_);
    messages_.push_back(std::move(message));
    changed_.notify_one();
    return true;
}

namespace {

bool IsSamePlace(const SourcePosition& left, const SourcePosition& right) {
    return left.url == right.url && left.offset == right.offset;
}

} // namespace

// One error leaves an evaluated text after the other, up to one whose caller is a script.
void ConsoleShell::OnEvaluationFailed(FailedEvaluation evaluation) {
    const std::lock_guard guard(mutex_);
    const bool goesOn = !evaluations_.empty() && IsSamePlace(evaluations_.back().error, evaluation.error) &&
                        evaluations_.back().caller.url == EvaluatedUrl(evaluation.caller.url);
    if (!goesOn) evaluations_.clear();
    evaluations_.push_back(std::move(evaluation));
}

std::vector<FailedEvaluation> ConsoleShell::EvaluationsAround(const SourcePosition& error) {
    const std::lock_guard guard(mutex_);
    const bool isMeant = !evaluations_.empty() && IsSamePlace(evaluations_.front().error, error);
    return isMeant ? evaluations_ : std::vector<FailedEvaluation>();
}

void ConsoleShell::MakeWorkFolder() {
    const auto fail = [](const std::string& name) {
        throw OzrException("no work folder", {}, 0, "RTM", RtmErrors::NoRoot, plat::NarrowName(name));
    };
    try {
        workFolder_.emplace();
    } catch (const std::system_error&) {
        fail(plat::TempRoot() + "/yox");
    }
    if (!context->SetWorkFolder(workFolder_->Name())) fail(workFolder_->Name());
}

void ConsoleShell::WaitForRun(OzrRun& run) {
    ServeRun(run);
}

bool ConsoleShell::ServeRun(OzrRun& run, std::optional<Clock::time_point> end) {
    run.WhenOver([this] { PostShellMessage(nullptr); });
    return ServeUntil([&run] { return run.IsOver(); }, end);
}

bool ConsoleShell::ServeUntil(const std::function<bool()>& isOver, std::optional<Clock::time_point> end) {
    const auto hasMessage = [this] { return !messages_.empty(); };
    while (!end || Clock::now() < *end) {
        std::unique_ptr<ShellMessage> message;
        {
            std::unique_lock guard(mutex_);
            if (messages_.empty() && isOver()) return true;
            if (!end)
                changed_.wait(guard, hasMessage);
            else if (!changed_.wait_until(guard, *end, hasMessage))
                break;
            message = std::move(messages_.front());
            messages_.pop_front();
        }
        if (message) Handle(std::move(message));
    }
    return false;
}

void ConsoleShell::Handle(std::unique_ptr<ShellMessage> message) {
    switch (message->kind) {
    case ShellMessageKind::Error:
        if (!PassingFolder::IsEnding()) onError(static_cast<const ShellError&>(*message));
        break;
    case ShellMessageKind::Sync: hasSynced_ |= context->SyncViews(); break;
    case ShellMessageKind::Call:
        static_cast<const ShellCall&>(*message).function();
        Answer(std::move(message));
        break;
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
bool ConsoleShell::SettleDown(std::optional<Clock::time_point> end) {
    const BackgroundRequests& background = OzrPackageLoader::Of(*context)->background;
    size_t started;
    do {
        started = background.CountStarted();
        if (!ServeUntil([&] { return !background.IsBusy() || hasEnded; }, end)) return false;
        if (hasEnded) return true;
        hasSynced_ = false;
        OzrData nothing;
        nothing.SetBytecode({});
        if (!ServeRun(*context->RunCode(nothing, {}), end)) return false;
    } while (hasSynced_ || background.CountStarted() != started);
    return true;
}
