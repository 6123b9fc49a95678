#include "engine/debug/ozrdb_reciver.h"

#include "engine/debug/inspector.h"
#include "platform/base/files/files.h"
#include "platform/base/text/codepage.h"
#include "platform/base/text/version_numbers.h"

OzrdbReciver::OzrdbReciver(std::unique_ptr<DesignerConnection> connection, Options options)
    : connection_(std::move(connection)), options_(std::move(options)) {}

OzrdbReciver::~OzrdbReciver() {
    StopReaderThread();
}

void OzrdbReciver::StartReaderThread(OzrContext& context) {
    context_ = &context;
    context.Machine(); // made now, so that the reader always finds it
    reader_ = std::thread([this] { ReadCommands(); });
}

void OzrdbReciver::StopReaderThread() {
    isStopping_ = true;
    connection_->StopReceiving();
    if (reader_.joinable()) reader_.join();
}

// From the designer

void OzrdbReciver::ReadCommands() {
    while (const std::optional<DebugCommand> command = connection_->Receive()) Dispatch(*command);
    if (!isStopping_) EndApplication();
}

void OzrdbReciver::Dispatch(const DebugCommand& command) {
    OzrVm& vm = *context_->Vm();
    const std::string id = plat::NarrowFromUtf8(command.url);
    switch (command.code) {
    case DebugCommand::AddBreakpoint:
        scripts_.AddBreakpoint(id, command.value1, command.value2);
        return vm.BreakpointsChanged();
    case DebugCommand::RemoveBreakpoint:
        scripts_.RemoveBreakpointRange(id, command.value1, command.value2);
        return vm.BreakpointsChanged();
    case DebugCommand::Pause: return vm.Send(OzrVm::Command::Break);
    case DebugCommand::StepInto: return vm.Send(OzrVm::Command::Step);
    case DebugCommand::StepOut: return vm.Send(OzrVm::Command::StepOut);
    case DebugCommand::StepOver: return vm.Send(OzrVm::Command::StepOver);
    case DebugCommand::Resume: return vm.Send(OzrVm::Command::Continue);
    case DebugCommand::Terminate: return EndApplication();
    case DebugCommand::SetEventLog: context_->Events().tracesEvents = command.flag; return;
    default:
        if (Inspector::IsQuestion(command)) Ask(command);
    }
}

// A machine that ends does its jobs first, so the answers keep their order.
void OzrdbReciver::Ask(const DebugCommand& question) {
    if (context_->Vm()->RunAtStatementEnd([this, question] { Answer(question); })) return;
    const OzrContext::Locked locked(*context_);
    Answer(question);
}

void OzrdbReciver::Answer(const DebugCommand& question) {
    isLooking_ = true;
    connection_->Send(Inspector(*context_, scripts_, creations_).Answer(question));
    isLooking_ = false;
}

void OzrdbReciver::EndApplication() {
    context_->PostShellMessage(std::make_unique<ShellExit>());
}

// From the engine

void OzrdbReciver::OnFetched(const std::string& id, std::string_view breakpoints) {
    if (breakpoints.empty()) return;
    scripts_.AddBreakpointsFromText(id, breakpoints);
    context_->Vm()->BreakpointsChanged();
}

// Only a running script has a position, and it holds the lock.
void OzrdbReciver::OnCreated(const OzrObject& object, const SourcePosition& position) {
    if (!position.resourceId.empty() && !isLooking_) creations_.Add(object, position);
}

// Also while the designer looks: the child is a script's all the same.
void OzrdbReciver::OnUnfolded(const OzrObject& child, const SourcePosition& declaredAt) {
    if (!declaredAt.resourceId.empty()) creations_.Add(child, declaredAt);
}

SourcePosition OzrdbReciver::CreatedAt(const OzrObject& object) const {
    const CreationRecords::Record* made = creations_.Find(object);
    return made ? SourcePosition{{}, std::string(made->scriptId), made->offset} : SourcePosition();
}

void OzrdbReciver::SendText(DebugNotification::Code code, std::string_view text) {
    std::string lines;
    for (const char each : plat::Utf8FromNarrow(text)) {
        if (each == '\n' && !lines.ends_with('\r')) lines += '\r';
        lines += each;
    }
    connection_->Send({code, std::move(lines)});
}

void OzrdbReciver::OnPrint(std::string_view text) {
    SendText(DebugNotification::PrintText, std::string(text) + '\n');
}

void OzrdbReciver::OnMessage(int colour, std::string_view text) {
    constexpr int banner = 13;
    const bool knowsColours = plat::ParseVersion(options_.designerVersion) >= plat::VersionNumbers{4};
    if (!knowsColours)
        return SendText(colour == banner ? DebugNotification::PrintText : DebugNotification::TraceText, text);
    ReplyText reply;
    reply.AddWithText(ReplyElement("message").With("color", colour), text);
    connection_->Send({DebugNotification::Message, reply.Finish()});
}

void OzrdbReciver::OnState(State state, const SourcePosition& position) {
    if (state == State::Running) return SendBreakState(VmStatus::Running);
    SendBreakState(state == State::Paused ? VmStatus::CanStep : VmStatus::CannotStep);
    SendBreakState(state == State::Paused ? VmStatus::Break : VmStatus::Error, position);
}

void OzrdbReciver::SendBreakState(int status, const SourcePosition& position) {
    ReplyElement vm("vm");
    vm.With("status", status);
    if (!position.resourceId.empty())
        vm.With("url", position.url)
            .With("id", position.resourceId)
            .With("position", scripts_.ToDesigner(position.resourceId, position.offset));
    ReplyText reply;
    reply.Add(vm);
    connection_->Send({DebugNotification::VmStatus, reply.Finish()});
}

void OzrdbReciver::OnProfile(const OzrProfiler& profiler) {
    const std::string profile = plat::Utf8FromNarrow(profiler.ProfileXml("utf-8"));
    if (options_.tempFolder.empty())
        connection_->Send({DebugNotification::Profile, profile});
    else
        (void)plat::WriteFile(options_.tempFolder + "/profile.xml", profile);
}
