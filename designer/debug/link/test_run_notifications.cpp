// What a runtime tells its test run.
#include "designer/base/commands/commands.h"
#include "designer/base/output.h"
#include "designer/base/services.h"
#include "designer/base/status_bar.h"
#include "designer/base/texts/error_message.h"
#include "designer/base/texts/texts.h"
#include "designer/base/widgets/typed_ahead.h"
#include "designer/debug/link/message_source.h"
#include "designer/debug/link/test_run.h"

#include <QScopedValueRollback>

namespace {

constexpr int errorColor = 15;
constexpr int unreadableReply = 14, connected = 412, disconnected = 413, wrongTarget = 414;

// A device comes and goes while the author types, and his letters are meant for the text.
void TellUnasked(int message, const QString& argument = {}) {
    TypedAhead typed(true);
    CErrorMessage::ShowMessage(message, argument);
    typed.HandOn();
}

} // namespace

void TestRun::OnNotification(const DebugNotification& notification) {
    using enum DebugNotification::Code;
    switch (notification.code) {
    case VmStatus: return OnVmStatus(notification);
    case PrintText:
    case TraceText:
    case Message: return ShowText(notification);
    case NodeList:
    case PropertyList:
    case StackList:
    case ContextNodeList:
    case Evaluation:
    case ClassInfo: return OnReply(notification);
    case Profile: return Q_EMIT ProfileArrived(notification.payload);
    case ProcessEnded: return OnRuntimeEnded();
    case Connected:
        services_.commands.UpdateSoon();
        Q_EMIT LinkChanged();
        if (!std::exchange(hasAskedUser_, false)) TellUnasked(connected);
        return;
    case Disconnected: return OnDeviceGone(disconnected);
    case WrongTarget: return OnDeviceGone(wrongTarget);
    }
}

// A device of the wrong kind disconnects at once, and that news would cover the reason.
void TestRun::OnDeviceGone(int message) {
    const bool isAwaited = AwaitsEnd();
    OnTestRunEnded();
    services_.commands.UpdateSoon();
    Q_EMIT LinkChanged();
    if (isAwaited) return;
    const QScopedValueRollback quietly(isStopping_, true);
    TellUnasked(message);
}

bool TestRun::MayConnect(const NetworkPeer& peer) {
    if (peer.address.starts_with("127.") && peer.IsThisUser()) return true;
    constexpr unsigned style =
        plat::MB_YESNO | plat::MB_ICONQUESTION | plat::MB_DEFBUTTON2 | plat::MB_GUARDED;
    return hasAskedUser_ =
               ShowBox(Tr("run.mayConnect", QString::fromStdString(peer.ToString())), style) == plat::IDYES;
}

void TestRun::OnVmStatus(const DebugNotification& notification) {
    if (IsIdle() || AwaitsEnd()) return;
    const std::optional<ReplyNode> reply = ReadDebugReply(notification.payload);
    const ReplyNode* vm = reply ? reply->Find("vm") : nullptr;
    if (!vm) return Refuse(notification);
    switch (vm->Number("status")) {
    case VmStatus::Running: return SetState(RunState::Running);
    case VmStatus::Break:
    case VmStatus::Error: return OnStop(*vm);
    case VmStatus::CanStep: stepEnabled_ = true; break;
    case VmStatus::CannotStep:
        stepEnabled_ = false;
        if (state_ == RunState::Stepping) SetState(RunState::Running);
    }
    services_.commands.UpdateSoon();
}

// The runtime works on the answers while the source comes up.
void TestRun::OnStop(const ReplyNode& vm) {
    DebugLink& link = GetActiveDebugLink();
    SetState(RunState::Paused);
    pendingReplies_ += link.RequestContextNodeList() || link.RequestNodeList({}, true);
    pendingReplies_ += link.RequestStackList();
    Q_EMIT Stopped(vm["id"], vm.Number("position"));
    if (vm.Number("status") != VmStatus::Error) return;
    // The rows of the requests that came before it would hide the error's text.
    services_.output.ShowPage(OutputPage::Result);
    // There the place comes first, and often fills the pane.
    services_.status.SetRestingText(Tr("run.paused") + ": " + lastError_);
}

void TestRun::OnReply(const DebugNotification& notification) {
    if (IsIdle() || AwaitsEnd()) return;
    if (AwaitsReplies()) pendingReplies_--;
    const std::optional<ReplyNode> reply = ReadDebugReply(notification.payload);
    if (!reply) return Refuse(notification);
    Q_EMIT Replied(notification.code, *reply);
    if (!AwaitsReplies()) services_.commands.UpdateSoon();
}

void TestRun::ShowText(const DebugNotification& notification) {
    if (notification.code != DebugNotification::Message) {
        const bool isPrint = notification.code == DebugNotification::PrintText;
        return services_.output.Text(
            GetActiveDebugLink().DecodeText(notification.payload).replace("\r\n", "\n"),
            isPrint ? OutputStyle::Success : OutputStyle::Message);
    }
    const std::optional<ReplyNode> reply = ReadDebugReply(notification.payload);
    const ReplyNode* message = reply ? reply->Find("message") : nullptr;
    if (!message) return;
    services_.output.Text(WithAdvice(message->text), message->Number("color"));
    if (message->Number("color") == errorColor)
        lastError_ = message->text.mid(message->text.indexOf("]: ") + 2).simplified();
}

// A loop can miss the same name a thousand times.
QString TestRun::WithAdvice(const QString& line) {
    if (!IsAboutMissingName(line)) return line;
    const auto known = neighbours_.constFind(line);
    const QString neighbour =
        known != neighbours_.cend() ? *known : *neighbours_.insert(line, NeighbourMeantBy(line, server_));
    if (neighbour.isEmpty()) return line;
    const qsizetype end = line.trimmed().size();
    return line.left(end) + Tr("run.neighbour", neighbour) + line.mid(end);
}

void TestRun::Refuse(const DebugNotification& notification) {
    GetActiveDebugLink().Terminate();
    if (!std::exchange(hasRefused_, true))
        TellUnasked(unreadableReply, Tr("run.unreadableReply", notification.code));
}
