// yoxbrowser's parts, and the course of its life: one application after the other, in one context.
#pragma once

#include "device/cache/device_cache.h"
#include "device/frame/main_frame.h"
#include "device/program/close_question.h"
#include "device/program/line_writer.h"
#include "device/program/start_options.h"
#include "device/root/device_settings.h"
#include "device/shell/device_shell.h"
#include "engine/net/loader/ozr_plain_resolver.h"
#include "engine/vm/context/script_lines.h"

#include <QElapsedTimer>

class OzrdbReciver;

class DeviceApplication : private IFrameListener, private IShellListener {
public:
    explicit DeviceApplication(const StartOptions& options,
                               OzrdbReciver* debugger = nullptr); // which outlives it
    ~DeviceApplication() override;

    void Start(); // shows the frame

    // Both stop the application, and go on when its boxes have closed. Before another one opens, the script
    // gets what was typed last.
    void Open(const std::string& target); // a URL or a file, in UTF-8; empty: the start form
    void End() override;
    void OnEndSignal(); // the same, but nobody may be there to see that the script does not answer

    void OnLine(const std::string& line); // from another program
    void OnResume();                      // of the machine
    std::function<void()> onEnding;       // the user sees nothing of it any more
    std::function<void(int exitCode)> onEnded;
    std::function<void(int exitCode)> onHung = std::_Exit; // a library's function does not return

    OzrContext& Context() { return *context_; }
    DeviceShell& Shell() { return shell_; }
    MainFrame& Frame() { return frame_; }

private:
    // Read before anything that speaks to the user is made.
    struct Language : OzrLangContext {
        explicit Language(const TestRunOptions& run);
    };

    std::string DroppedLines(size_t count) const;
    void SetUpScreen();
    void SetUpLoading();
    void TellClosedFolder();
    void TellUnreadable(const std::string& name);
    void RefuseStartedArchive(); // on the script's thread
    void SetUpDebugger();
    void StartUrl(StartRequest request);

    void OpenTarget(const std::string& target);
    void OpenUrl(const ShellOpenUrl& request) override;
    void OpenFile(const std::string& name, bool isStartForm);
    void Restart(std::function<void()> start, bool isStartForm = false);
    void Leave(std::function<void()> next);
    void TryToLeave();
    void WaitForMachine();

    void OnCommand(Command command) override;
    void OnFrameState(int state) override;
    bool IsBusy() override { return context_->IsBusy(); }
    void SetUpCache() override;
    void OnFatalError(const ShellError& error) override;
    std::string WithLine(const ShellError& error);
    void AskForFile();
    void OnCloseRequest();

    const StartOptions options_;
    OzrdbReciver* const debugger_;
    const std::string dataFolder_;
    Language language_{options_.testRun};
    DeviceTexts texts_{language_};
    OzrClassManager classes_;
    ScriptLines lines_{classes_};
    DeviceSettings settings_;
    DeviceCache cache_;
    LineWriter output_, errors_;
    MainFrame frame_{texts_, *this};
    DeviceShell shell_;
    std::unique_ptr<ContextRequestHost> requests_;
    std::unique_ptr<OzrPlainResolver> resolver_;
    std::unique_ptr<OzrContext> context_; // goes first

    std::function<void()> next_; // what follows the application that is being left
    QTimer retry_;
    QElapsedTimer sinceEnd_;
    CloseQuestion closing_{shell_, *context_};
    bool showsStartForm_ = false, asksForServer_ = false;
    int exitCode_ = 0;
};
