// To a runtime that the designer has started: a socket in the private work folder, there for one start.
#pragma once

#include "designer/debug/link/debug_link.h"
#include "designer/debug/link/runtime_output.h"

#include <QLocalServer>

class LocalDebugLink : public DebugLink {
public:
    static constexpr int firstSignal = 128; // an exit code beyond it names the signal that ended the program
    static constexpr const char* linkId = "yoxdesigner";

    LocalDebugLink();
    ~LocalDebugLink() override;

    bool Open(const QString& folder); // before each start
    void Close();                     // when nothing came of it
    bool AttachRuntime(std::shared_ptr<plat::Process> process);

    // Of the last runtime, if it has never connected, or if a signal has ended it.
    struct BadEnd {
        int exitCode;
        std::string printed;
        bool hadConnected;
    };
    const std::optional<BadEnd>& GetBadEnd() const { return badEnd_; }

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
    std::optional<BadEnd> badEnd_;
    bool hasConnected_ = false;
    QTimer watch_; // for its end
};
