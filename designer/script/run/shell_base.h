// The hosts of the designer's contexts. Neither lets a script ask the user anything. What a context posts
// waits in its own shell, so that nothing reaches an owner that has gone.
#pragma once

#include "engine/vm/context/ozr_shell.h"

#include <QString>
#include <mutex>

class ShellBase : public OzrShell {
public:
    bool PostShellMessage(std::unique_ptr<ShellMessage> message) override;

    // Windows paint meanwhile, and input waits. After a second the user can cancel the run.
    void WaitForRun(OzrRun& run) override;

    // On the user-interface thread, as all that follows.
    void DispatchShellMessages();
    std::function<void(const ShellError&)> onError;
    QString subject; // what the user waits for

protected:
    virtual bool Keeps(ShellMessageKind kind) const = 0;

private:
    std::mutex lock_;
    std::vector<std::unique_ptr<ShellMessage>> posted_;
};

// For contexts without windows: only errors count.
class LightShell : public ShellBase {
    bool Keeps(ShellMessageKind kind) const override { return kind == ShellMessageKind::Error; }
};

// For contexts whose objects may have windows. Their views follow when the run is over.
class DesignerShell : public ShellBase {
    bool Keeps(ShellMessageKind kind) const override {
        return kind == ShellMessageKind::Error || kind == ShellMessageKind::Call;
    }
};

// "OZR 304 ...": without its place.
QString ErrorText(const ShellError& error);
