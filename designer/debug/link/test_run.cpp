#include "designer/debug/link/test_run.h"

#include "designer/base/commands/commands.h"
#include "designer/base/documents/document_area.h"
#include "designer/base/files/encodings.h"
#include "designer/base/files/paths.h"
#include "designer/base/panes.h"
#include "designer/base/programs/launcher.h"
#include "designer/base/programs/wait.h"
#include "designer/base/status_bar.h"
#include "designer/base/texts/error_message.h"
#include "designer/base/texts/texts.h"
#include "designer/debug/link/run_arguments.h"
#include "designer/debug/link/run_server.h"
#include "designer/project/files/missing_marks.h"
#include "designer/project/files/names_alike.h"
#include "designer/project/model/app_root_node.h"
#include "designer/project/model/project.h"
#include "designer/project/model/project_consent.h"
#include "designer/project/model/runtime_targets.h"
#include "engine/vm/context/start_url.h"

#include <QFile>
#include <QScopedValueRollback>
#include <algorithm>

namespace {

constexpr int runtimeFailed = 400, serverFailed = 402, unsupportedRuntime = 411;
constexpr int warningStyle = 15;

std::shared_ptr<plat::Process> StartProgram(const QString& program, const QStringList& arguments) {
    std::vector<std::string> words;
    for (const QString& argument : arguments) words.push_back(argument.toStdString());
    return plat::Process::Start(program.toStdString(), words, {.capturesOutput = true});
}

} // namespace

TestRun::TestRun(CAppRootNode& root, IRunServer& server)
    : root_(root), services_(root.GetServices()), server_(server) {
    connect(&local_, &DebugLink::Notified, this, &TestRun::OnNotification);
    connect(&remote_, &DebugLink::Notified, this, &TestRun::OnNotification);
    connect(&services_.settings, &DesignerSettings::Changed, this, &TestRun::ApplySettings);
    connect(&runtime_, &RuntimeProgram::Answered, this, &TestRun::OnRuntimeAnswered);
    remote_.mayConnect = [this](const NetworkPeer& peer) { return MayConnect(peer); };
    ApplySettings();
}

TestRun::~TestRun() = default;

DebugLink& TestRun::GetActiveDebugLink() {
    return usesRemote_ ? static_cast<DebugLink&>(remote_) : local_;
}

// Settings

void TestRun::ApplySettings() {
    if (!IsIdle()) return; // its end comes back here
    const DesignerSettings& settings = services_.settings;
    const QScopedValueRollback quietly(isStopping_, true);
    usesRemote_ = settings.useRemoteDebugging;
    if (!usesRemote_)
        remote_.Close();
    else if (remote_.Port() != settings.debugPort)
        OpenPort(settings.debugPort);
    runtime_.Use(settings.browserPath);
    if (settings.browserPath.isEmpty()) local_.SetRuntimeVersion("");
    Q_EMIT LinkChanged();
}

void TestRun::OpenPort(int port) {
    if (remote_.Open(port))
        services_.output.Line(Tr("run.awaitsDevice", port));
    else
        services_.output.Line(Tr("run.portInUse", port), OutputStyle::Failure);
}

void TestRun::OnRuntimeAnswered() {
    const QString& version = runtime_.Version().text;
    if (!version.isEmpty()) local_.SetRuntimeVersion(version.toStdString());
    services_.commands.UpdateSoon();
    Q_EMIT LinkChanged();
}

void TestRun::SetEventLog(bool isOn) {
    logsEvents_ = isOn;
    if (!IsIdle()) GetActiveDebugLink().SetEventLog(isOn);
}

// The start

bool TestRun::CanStart() {
    const bool isOn = state_ == RunState::Running || state_ == RunState::Stepping;
    return !isOn && GetActiveDebugLink().IsReady();
}

bool TestRun::FitsRuntime(const CProject& project) const {
    const bool isForAndroid = project.Settings().compatibleVersion & androidCodes;
    const ProgramVersion& version = runtime_.Version();
    return usesRemote_ || version.servesEveryProduct || version.text.startsWith('5') == isForAndroid;
}

// On the virtual host nobody else can have it, and the runtime would open an empty window.
bool TestRun::CheckStartFile(CProject& project, const QString& startFile) {
    if (!project.Settings().targetServerUrl.isEmpty() || startFile.contains(".oza")) return true;
    const QString base = project.GetPreviewUrl();
    const auto url =
        QString::fromStdString(NormalStartUrl((base + startFile.section('?', 0, 0)).toStdString()));
    if (project.FindFileNode(server_.FindLocalPlace(url).path)) return true;
    QString text = Tr("run.noStartFile", url.mid(base.size()), project.GetName());
    if (root_.Projects().size() > 1) text += '\n' + Tr("run.otherStartup");
    ShowBox(text);
    return false;
}

// Without files from outside and tools it can run, but from nowhere else than its address.
bool TestRun::MayStart(CProject& project) {
    ProjectConsent consent(project.Folder());
    if (HasOwnAddress(project)) return consent.Ask(project.GetName());
    if (WantsMore(project)) consent.AskOnce(project.GetName());
    return true;
}

void TestRun::StartTestRun(CProject& project, const QString& startFile) {
    if (state_ == RunState::Paused) {
        SetState(RunState::Running);
        GetActiveDebugLink().Resume();
    }
    if (state_ == RunState::Ending) StopTestRun();
    if (!IsIdle()) return;
    runtime_.AwaitVersion();
    if (!FitsRuntime(project)) return void(CErrorMessage::ShowMessage(unsupportedRuntime));
    BringFilesUpToDate();
    if (!server_.CheckPreviewUrlConflicts() || !MayStart(project)) return;
    RunToolsOf(project);
    if (!CheckStartFile(project, startFile)) return;
    Prepare(project);
    ReportMissingMarks(project);
    ReportNamesAlike(project);
    if (!StartServer(project)) return;
    StartRuntime(PlanOf(project, startFile));
}

void TestRun::BringFilesUpToDate() {
    if (services_.settings.saveAtRun) services_.commands.Trigger("file.saveAll");
    services_.documents.FollowFiles();
}

void TestRun::RunToolsOf(const CProject& project) {
    if (HasTools(project) && !ProjectConsent(project.Folder()).IsGiven())
        return services_.output.Line(Tr("run.toolsNotAllowed"), OutputStyle::Failure);
    for (const PreTestTool& tool : project.Settings().preTestTools) {
        const int place = tool.PlaceIn(services_.settings.userTools);
        if (place >= 0 && runUserTool)
            runUserTool(place);
        else if (!tool.name.isEmpty())
            services_.output.Line(Tr("run.noTool", tool.name), OutputStyle::Failure);
    }
    services_.documents.FollowFiles(); // the run gets what the tools have written
}

bool TestRun::StartServer(CProject& project) {
    const NetworkPeer device = usesRemote_ ? remote_.Peer() : NetworkPeer();
    if (server_.StartTestServer(project, GetActiveDebugLink(), device)) return true;
    OnTestRunEnded();
    CErrorMessage::ShowMessage(serverFailed, {}, Tr("run.serverAdvice", services_.settings.httpPort));
    return false;
}

RunPlan TestRun::PlanOf(const CProject& project, const QString& startFile) const {
    return {.project = project.Settings(),
            .previewUrl = project.GetPreviewUrl(),
            .startFile = startFile,
            .runtimeVersion = usesRemote_ ? "5,1,0,0" : runtime_.Version().text,
            .workFolder = services_.places.workFolder,
            .httpPort = services_.settings.httpPort,
            .maxCallStack = services_.settings.maxCallStack,
            .profile = profiles ? 1 + (services_.settings.profilingMode != 0) : 0,
            .logsEvents = logsEvents_,
            .importScript = UrlPathOf(project.Settings().importScript, project.Folder()),
            .stranger = ProjectConsent(project.Folder()).StrangerKey()};
}

void TestRun::Prepare(CProject& project) {
    const WaitCursor cursor;
    QFile::remove(ProfilePath());
    server_.ClearAccessLogs();
    Q_EMIT Starting(project);
    hasRefused_ = false;
    neighbours_.clear();
    SetState(RunState::Running);
    services_.panes.SwitchLayout(BarLayout::TestRun);
}

void TestRun::StartRuntime(const RunPlan& plan) {
    QStringList warnings;
    const bool hasStarted =
        usesRemote_ ? remote_.AttachRuntime(RemoteStartUrl(plan, warnings))
                    : local_.Open(plan.workFolder) &&
                          local_.AttachRuntime(StartProgram(runtime_.Path(), LocalArguments(plan, warnings)));
    for (const QString& warning : warnings) services_.output.Line(warning, warningStyle);
    if (hasStarted) return;
    const bool wasLocal = !usesRemote_;
    local_.Close();
    OnTestRunEnded();
    if (wasLocal) CErrorMessage::ShowMessage(runtimeFailed);
}

// Its course

void TestRun::SetState(RunState state) {
    const bool goesOn = std::exchange(state_, state) == RunState::Paused && state != RunState::Paused;
    if (goesOn || IsIdle()) ClearPendingReplies();
    if (goesOn) Q_EMIT GoesOn();
    services_.commands.UpdateSoon();
    services_.status.SetRestingText(IsIdle() ? QString()
                                             : Tr(state == RunState::Paused ? "run.paused" : "run.running"));
}

bool TestRun::CanStep(DebugCommand::Code step) {
    return state_ == RunState::Paused && stepEnabled_ && !AwaitsReplies() &&
           GetActiveDebugLink().Supports(step);
}

void TestRun::Step(DebugCommand::Code step) {
    SetState(RunState::Stepping);
    GetActiveDebugLink().Step(step);
}

bool TestRun::RequestEvaluation(const QString& path, int echo) {
    const bool isSent = !IsIdle() && GetActiveDebugLink().Evaluate(path, true, echo);
    pendingReplies_ += isSent;
    return isSent;
}

// A runtime's positions lie behind a word, which may be the last of its line.
void TestRun::ShowSource(const QString& id, int position) {
    if (id.isEmpty()) return;
    server_.ShowAccessLogSource(id.toStdString(), {.number = std::max(position, 1) - 1,
                                                   .isLine = false,
                                                   .countsUtf16 = GetActiveDebugLink().CountsUtf16()});
}

// The end

void TestRun::StopTestRun() {
    if (IsIdle()) return;
    const WaitCursor cursor;
    const QScopedValueRollback quietly(isStopping_, true);
    GetActiveDebugLink().TerminateAndWait();
    OnTestRunEnded();
}

void TestRun::EndTestRun() {
    if (IsIdle()) return;
    if (!GetActiveDebugLink().Terminate()) return StopTestRun();
    SetState(RunState::Ending);
}

QString TestRun::ProfilePath() const {
    return services_.places.workFolder + "/profile.xml";
}

void TestRun::OnRuntimeEnded() {
    const bool isAwaited = AwaitsEnd();
    OnTestRunEnded();
    const auto& failed = local_.GetBadEnd();
    if (!failed || isAwaited) return;
    if (failed->hadConnected) {
        const QString signal = strsignal(failed->exitCode - LocalDebugLink::firstSignal);
        return services_.output.Line(Tr("run.crashed", runtime_.Path(), signal), OutputStyle::Failure);
    }
    services_.output.Line(Tr("run.endedEarly", runtime_.Path()), OutputStyle::Failure);
    services_.output.Line(FromUtf8OrNarrow(failed->printed).trimmed());
    ReportExitCode(services_.output, failed->exitCode);
}

void TestRun::OnTestRunEnded() {
    if (IsIdle()) return;
    const bool isAwaited = AwaitsEnd();
    server_.StopTestServer();
    stepEnabled_ = false;
    SetState(RunState::Idle);
    services_.panes.SwitchLayout(BarLayout::Editing);
    Q_EMIT Ended();
    if (!isAwaited) services_.documents.FollowFiles(); // served ones could not during the run
    if (profiles && !usesRemote_) {                    // a device sends its own
        const std::string profile = ReadFileToString(ProfilePath(), true).value_or("");
        QFile::remove(ProfilePath());
        Q_EMIT ProfileArrived(profile);
    }
    if (usesRemote_ != services_.settings.useRemoteDebugging ||
        runtime_.Path() != services_.settings.browserPath)
        ApplySettings();
}
