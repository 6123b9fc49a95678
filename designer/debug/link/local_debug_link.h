// To a runtime that the designer has started: a socket in the private work folder, there for one start.
#pragma once

#include "designer/debug/link/debug_link.h"

#include <QLocalServer>

namespace plat {
class Process;
}

class LocalDebugLink : public DebugLink {
public:
    static constexpr const char* linkId = "yoxdesigner";

    LocalDebugLink();
    ~LocalDebugLink() override;

    bool Open(const QString& folder); // before each start
    void Close();                     // when nothing came of it
    bool AttachRuntime(std::shared_ptr<plat::Process> process);

    bool IsRemote() const override { return false; }
    bool IsReady() const override { return Supports(DebugCommand::Pause); }
    bool IsRunning() const override { return process_ != nullptr; }

private:
    void Accept();
    void Attend() override;
    void CutOff() override;

    QLocalServer server_;
    std::shared_ptr<plat::Process> process_;
    QTimer watch_; // for its end
};
