#include "engine/vm/context/ozr_shell.h"

#include "engine/vm/context/ozr_context.h"

namespace {

int RefusedAnswer(ShellMessageKind kind) {
    switch (kind) {
    case ShellMessageKind::MessageBox: return 24;
    case ShellMessageKind::FileSelection: return 21;
    case ShellMessageKind::ExecConfirm: return 22;
    case ShellMessageKind::MountConfirm: return 17;
    case ShellMessageKind::VerbConfirm: return 1;
    default: return 0;
    }
}

} // namespace

void OzrShell::WaitForRun(OzrRun& run) {
    run.WaitFor(std::chrono::milliseconds(0));
}

void OzrShell::Answer(std::unique_ptr<ShellMessage> message) {
    if (message->waiting) OzrContext::PostAnswer(std::move(message));
}

void OzrShell::Refuse(std::unique_ptr<ShellMessage> message) {
    message->answer = RefusedAnswer(message->kind);
    Answer(std::move(message));
}
