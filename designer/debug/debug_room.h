// The test runs' part of the main window: their commands and panes, and what projects and editors ask of
// them.
#pragma once

#include "designer/debug/link/test_run.h"
#include "designer/editor/editor_context.h"
#include "designer/project/model/workspace_hooks.h"

#include <QElapsedTimer>

class CProfileGrid;
class CWatchSplit;

class DebugRoom : public QObject, private ITestRuns, private IEditorRuns {
public:
    DebugRoom(CAppRootNode& root, IRunServer& server);
    ~DebugRoom() override;

    TestRun& Run() { return run_; }

private:
    void BindRunCommands();
    void BindProfileCommands();
    void AddProfileDropDown();
    void ShowProfile(const std::string& xml);
    void ShowStop(const QString& id, int position);
    void NoteCoveredWindow();
    void TakeKeys(); // from the application's window
    void OnApplicationState(Qt::ApplicationState state);
    void OnGoingOn();
    void RemoveArrows();
    QString MissingDevice();
    void ShowMissingDevice(); // in the tips of the commands that are grey for want of it

    bool IsIdle() const override { return run_.IsIdle(); }
    bool NeedsFilesAsSent() const override { return !IsIdle() && run_.State() != RunState::Ending; }
    void StopTestRun() override { run_.StopTestRun(); }
    void EndTestRun() override { run_.EndTestRun(); }
    void OnReleasingProject(CProject& project) override;

    bool IsRunActive() const override { return !run_.IsIdle(); }
    bool CountsUtf16() const override { return run_.GetActiveDebugLink().CountsUtf16(); }
    QString PausedTip(const QString& word) override;
    bool CanRunFromFile() const override { return run_.CanStart(); }
    void RunFromFile(IFileNode& node, const QString& pathInProject) override;

    CAppRootNode& root_;
    const Services& services_;
    IRunServer& server_;
    mutable TestRun run_;
    std::unique_ptr<CWatchSplit> watch_; // they use the run, so they go before it
    std::unique_ptr<CProfileGrid> profile_;
    QElapsedTimer sinceStop_, sinceGoingOn_;
    bool awaitsRuntimeWindow_ = false;
    unsigned long coveredWindow_ = 0; // it had the keys before the stop
};
