// To a runtime that the designer has started: a socket in the private work folder, there for one start.
#pragma once

#include "designer/debug/link/debug_link.h"
#include "designer/debug/link/runtime_output.h"

#include <QLocalServer>

class LocalDebugLink : public DebugLink {
public:
    static constexpr const char* linkId = "yoxdesigner";

    LocalDebugLink();
    ~LocalDebugLink() override;

    bool Open(const QString& folder); // before each start
    void Close();                     // when nothing came of it
    bool AttachRuntime(std::shared_ptr<plat::Process> process);

    // Of the last runtime, if it has never connected.
    struct FailedStart {
        int exitCode;
        std::string printed;
    };
    const std::optional<FailedStart>& GetFailedStart() const { return failedStart_; }

    bool IsRemote() const override { return false; }
    bool IsReady() const override { return Supports(DebugCommand::Pause); }
    bool IsRunning() const override { return process_ != nullptr; }

private:
    void Accept();
    void Attend() override;
    void CutOff() override;

    QLocalServer server_;
    std::shared_ptr<plat::Process> process_;
    std::unique_ptr<RuntimeOutput> output_;
    std::optional<FailedStart> failedStart_;
    bool hasConnected_ = false;
    QTimer watch_; // for its end
};
