// The course of test runs: their start, their state as the runtime tells it, and their end.
#pragma once

#include "designer/debug/link/debug_reply.h"
#include "designer/debug/link/local_debug_link.h"
#include "designer/debug/link/remote_debug_link.h"
#include "designer/debug/link/runtime_program.h"

class CAppRootNode;
class CProject;
class IRunServer;
struct RunPlan;
struct Services;

enum class RunState { Idle, Running, Paused, Stepping, Ending };

class TestRun : public QObject {
    Q_OBJECT

public:
    TestRun(CAppRootNode& root, IRunServer& server);
    ~TestRun() override;

    RunState State() const { return state_; }
    bool IsIdle() const { return state_ == RunState::Idle; }
    DebugLink& GetActiveDebugLink(); // a run keeps the one that it began with
    const RemoteDebugLink& RemoteLink() const { return remote_; }

    bool CanStart();
    void StartTestRun(CProject& project, const QString& startFile); // or lets a paused one go on
    void StopTestRun();                                             // it is over afterwards
    void EndTestRun();                                              // soon, while the user works on
    bool CanStep(DebugCommand::Code step);
    void Step(DebugCommand::Code step);

    bool LogsEvents() const { return logsEvents_; }
    void SetEventLog(bool isOn);
    bool profiles = false;
    std::function<void(int index)> runUserTool;

    // Until all answers are there, nothing overtakes them but the end.
    bool AwaitsReplies() const { return pendingReplies_ > 0; }
    bool RequestEvaluation(const QString& path, int echo);
    void ClearPendingReplies() { pendingReplies_ = 0; }

    void ShowSource(const QString& id, int position); // as a reply names it
    void OnNotification(const DebugNotification& notification);

Q_SIGNALS:
    void Starting(CProject& project);
    void Stopped(const QString& id, int position);
    void GoesOn();
    void Ended();
    void LinkChanged(); // or what it supports, or whether a device is there
    void Replied(int code, const ReplyNode& reply);
    void ProfileArrived(const std::string& xml);

private:
    // test_run.cpp
    void ApplySettings();
    void OpenPort(int port);
    void OnRuntimeAnswered();
    bool FitsRuntime(const CProject& project) const;
    static bool MayStart(CProject& project);
    bool CheckStartFile(CProject& project, const QString& startFile); // false after its message
    void BringFilesUpToDate();
    void RunToolsOf(const CProject& project);
    void Prepare(CProject& project);
    bool StartServer(CProject& project); // false after its message
    RunPlan PlanOf(const CProject& project, const QString& startFile) const;
    void StartRuntime(const RunPlan& plan);
    void SetState(RunState state);
    bool AwaitsEnd() const { return isStopping_ || state_ == RunState::Ending; } // and needs no other word
    void OnRuntimeEnded();
    void OnTestRunEnded();
    QString ProfilePath() const;

    // test_run_notifications.cpp
    bool MayConnect(const NetworkPeer& peer);
    void OnDeviceGone(int message);
    void OnVmStatus(const DebugNotification& notification);
    void OnStop(const ReplyNode& vm);
    void OnReply(const DebugNotification& notification);
    void ShowText(const DebugNotification& notification);
    QString WithAdvice(const QString& line);
    void Refuse(const DebugNotification& notification);

    CAppRootNode& root_;
    const Services& services_;
    IRunServer& server_;
    LocalDebugLink local_;
    RemoteDebugLink remote_;
    bool usesRemote_ = false;
    RuntimeProgram runtime_;

    RunState state_ = RunState::Idle;
    bool logsEvents_ = false;
    bool stepEnabled_ = false;
    bool isStopping_ = false;   // the designer waits for the end, and needs no word of it
    bool hasAskedUser_ = false; // about the device that is connecting
    bool hasRefused_ = false;   // a reply of this run
    int pendingReplies_ = 0;
    QString lastError_;                  // without its place
    QHash<QString, QString> neighbours_; // that lines about missing names may have meant
};
