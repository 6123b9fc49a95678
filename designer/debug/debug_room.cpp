#include "designer/debug/debug_room.h"

#include "designer/base/commands/commands.h"
#include "designer/base/documents/document_area.h"
#include "designer/base/files/paths.h"
#include "designer/base/panes.h"
#include "designer/base/texts/error_message.h"
#include "designer/base/texts/texts.h"
#include "designer/debug/link/run_server.h"
#include "designer/debug/panes/profile_grid.h"
#include "designer/debug/panes/watch_split.h"
#include "designer/editor/documents/generic_file_doc.h"
#include "designer/project/model/app_root_node.h"
#include "designer/project/model/project.h"
#include "designer/project/nodes/pj_etc_file.h"
#include "platform/ui/services/front_window.h"

#include <QAction>
#include <QApplication>
#include <QMenu>
#include <QToolButton>

namespace {

constexpr int internalError = 14;

constexpr CommandRow rows[] = {
    {"run.start", "run", "F5", "run:110", "run:110"},
    {"run.pause", "run-pause", "", "run:130", "run:120"},
    {"run.stop", "run-stop", "Shift+F5", "run:140", "run:130"},
    {"run.stepInto", "step-into", "F11", "run:210", "run:210"},
    {"run.stepOver", "step-over", "F10", "run:220", "run:220"},
    {"run.stepOut", "step-out", "Shift+F11", "run:230", "run:230"},
    {"run.eventLog", "event-log", "F12", "run:310", "run:310", CommandRow::Check},
    {"run.profile", "chart", "Shift+F12", "run:320", "run:320", CommandRow::Check},
    {"run.profileMode", "", "", "run:330", "", CommandRow::Submenu},
    {"run.byClass", "", "", "run.profileMode:110", "", CommandRow::Check},
    {"run.byInstance", "", "", "run.profileMode:120", "", CommandRow::Check},

    {"grid.copyRows", "copy"},
    {"profiling.export"},
    {"watch.definition", "jump"},
    {"watch.symbolDefinition", "jump"},
    {"watch.scope", "jump"},
    {"watch.class", "pane-classes"},
    {"watch.current", "watch-current"},
    {"watch.find", "find"},
    {"watch.copyPath", "copy"},
};

constexpr std::pair<const char*, DebugCommand::Code> steps[] = {{"run.stepInto", DebugCommand::StepInto},
                                                                {"run.stepOver", DebugCommand::StepOver},
                                                                {"run.stepOut", DebugCommand::StepOut}};

} // namespace

DebugRoom::DebugRoom(CAppRootNode& root, IRunServer& server)
    : root_(root),
      services_(root.GetServices()),
      server_(server),
      run_(root, server),
      watch_(std::make_unique<CWatchSplit>(run_, services_.commands)),
      profile_(std::make_unique<CProfileGrid>(services_.commands)) {
    root.Hooks().testRuns = this;
    root.Editors().runs = this;
    services_.panes.AddContent(Pane::Watch, watch_.get());
    services_.output.AddPage(OutputPage::Profile, profile_.get());
    services_.commands.Add(rows);
    BindRunCommands();
    BindProfileCommands();
    AddProfileDropDown();
    connect(&run_, &TestRun::Starting, this, [this] {
        awaitsRuntimeWindow_ = !run_.GetActiveDebugLink().IsRemote();
        coveredWindow_ = 0;
    });
    connect(qApp, &QGuiApplication::applicationStateChanged, this, &DebugRoom::OnApplicationState);
    connect(&run_, &TestRun::Stopped, this, &DebugRoom::ShowStop);
    connect(&run_, &TestRun::GoesOn, this, &DebugRoom::OnGoingOn);
    connect(&run_, &TestRun::ProfileArrived, this, &DebugRoom::ShowProfile);
    connect(&run_, &TestRun::LinkChanged, this, &DebugRoom::ShowMissingDevice);
    ShowMissingDevice();
}

DebugRoom::~DebugRoom() {
    watch_->SaveSettings();
    root_.Hooks().testRuns = nullptr;
    root_.Editors().runs = nullptr;
}

void DebugRoom::BindRunCommands() {
    Commands& commands = services_.commands;
    const auto start = [this] {
        CProject& project = *root_.GetActiveProject();
        const ProjectSettings& settings = project.Settings();
        run_.StartTestRun(project, settings.useStartupScript
                                       ? UrlPathOf(settings.startupScript, project.Folder())
                                       : QString());
    };
    commands.Bind("run.start", start, [this] { return root_.GetActiveProject() && run_.CanStart(); });
    commands.Bind(
        "run.pause", [this] { run_.GetActiveDebugLink().Pause(); },
        [this] { return run_.State() == RunState::Running && !run_.AwaitsReplies(); });
    commands.Bind(
        "run.stop", [this] { run_.GetActiveDebugLink().Terminate(); }, [this] { return !run_.IsIdle(); });
    for (const auto& step : steps)
        commands.Bind(
            step.first, [this, &step] { run_.Step(step.second); },
            [this, &step] { return run_.CanStep(step.second); });
    commands.Bind(
        "run.eventLog", [this] { run_.SetEventLog(!run_.LogsEvents()); }, {},
        [this] { return run_.LogsEvents(); });
}

void DebugRoom::BindProfileCommands() {
    Commands& commands = services_.commands;
    int& mode = services_.settings.profilingMode;
    commands.Bind(
        "run.profile", [this] { run_.profiles = !run_.profiles; }, [this] { return run_.IsIdle(); },
        [this] { return run_.profiles; });
    commands.Bind("run.byClass", [&mode] { mode = 0; }, {}, [&mode] { return mode == 0; });
    commands.Bind("run.byInstance", [&mode] { mode = 1; }, {}, [&mode] { return mode == 1; });
    commands.Bind(
        "profiling.export", [this] { profile_->OnExport(); }, [this] { return profile_->RowCount() > 0; });
}

// The arrow beside the tool bar's button offers the modes.
void DebugRoom::AddProfileDropDown() {
    const Commands& commands = services_.commands;
    for (QObject* holder : commands.Action("run.profile")->associatedObjects()) {
        auto* button = qobject_cast<QToolButton*>(holder);
        if (!button) continue;
        button->setMenu(commands.Action("run.profileMode")->menu());
        button->setPopupMode(QToolButton::MenuButtonPopup);
    }
}

void DebugRoom::ShowProfile(const std::string& xml) {
    if (xml.empty())
        profile_->Clear();
    else if (profile_->LoadProfileResult(xml))
        services_.output.Line(Tr("profiling.done"));
    else
        CErrorMessage::ShowMessage(internalError, Tr("run.cannotOpen", "profile.xml"));
}

// Who works in the watch pane keeps the focus while stepping.
void DebugRoom::ShowStop(const QString& id, int position) {
    constexpr int arrivalMs = 500;
    if (sinceGoingOn_.hasExpired(arrivalMs))
        coveredWindow_ = 0; // its user can have come back to the designer
    NoteCoveredWindow();    // first, as the source brings the designer to the front
    const QPointer<QWidget> focus = services_.window.focusWidget();
    run_.ShowSource(id, position);
    if (focus && watch_->isAncestorOf(focus)) focus->setFocus();
    sinceStop_.start();
    TakeKeys();
}

void DebugRoom::NoteCoveredWindow() {
    if (const unsigned long window = plat::FrontWindow(); window && !QWidget::find(window))
        coveredWindow_ = window;
}

// Also for a window that seems to be active: Qt learns late that the application's has taken the keys.
void DebugRoom::TakeKeys() {
    NoteCoveredWindow();
    plat::BringToFront(QApplication::activeWindow() ? *QApplication::activeWindow() : services_.window);
}

// A start script can stop before its window has appeared, which then takes the keys that should step.
void DebugRoom::OnApplicationState(Qt::ApplicationState state) {
    constexpr int soonMs = 3000;
    if (state == Qt::ApplicationActive || !std::exchange(awaitsRuntimeWindow_, false)) return;
    if (run_.State() == RunState::Paused && !sinceStop_.hasExpired(soonMs)) TakeKeys();
}

// A step leaves the keys where the next one is pressed. The window stays known: the next breakpoint of a loop
// is reached before it has come to the front.
void DebugRoom::OnGoingOn() {
    RemoveArrows();
    sinceGoingOn_.start();
    if (run_.State() == RunState::Running) plat::BringToFront(coveredWindow_);
}

void DebugRoom::RemoveArrows() {
    for (Document* open : services_.documents.Documents())
        if (auto* text = qobject_cast<CGenericFileDoc*>(open)) text->MarkLine({.position = 0});
}

// Why no run can begin; empty when one can, or the reason is plain to see.
QString DebugRoom::MissingDevice() {
    const DebugLink& link = run_.GetActiveDebugLink();
    if (!link.IsRemote() || link.IsReady()) return {};
    const int port = run_.RemoteLink().Port();
    return port ? Tr("run.awaitsDevice", port) : Tr("run.portInUse", services_.settings.debugPort);
}

void DebugRoom::ShowMissingDevice() {
    const QString reason = MissingDevice();
    for (const std::string name : {"run.start", "run.fromFile"}) {
        QAction* action = services_.commands.Action(name);
        if (!action) continue;
        const QString usualTip = HasText(name + ".tip") ? Tr(name + ".tip") : QString();
        action->setStatusTip(reason.isEmpty() ? usualTip : reason);
        action->setToolTip(action->toolTip().section('\n', 0, 0) + (reason.isEmpty() ? "" : '\n' + reason));
    }
}

void DebugRoom::OnReleasingProject(CProject& project) {
    server_.OnReleasingProject(project);
}

QString DebugRoom::PausedTip(const QString& word) {
    return run_.State() == RunState::Paused ? watch_->GetItemTipText(word) : QString();
}

void DebugRoom::RunFromFile(IFileNode& node, const QString& pathInProject) {
    auto* file = dynamic_cast<CPjEtcFile*>(&node);
    if (!file) return;
    CProject& project = *file->OwningProject();
    run_.StartTestRun(project, UrlPathOf(pathInProject, project.Folder()));
}
