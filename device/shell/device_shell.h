// The host of an application on a screen: takes what scripts ask of the user interface to its thread and
// carries it out there. It outlives the applications that the runtime starts.
#pragma once

#include "device/dialogs/shell_dialog.h"
#include "device/shell/device_http.h"
#include "device/shell/form_host.h"
#include "device/shell/form_records.h"
#include "device/shell/process_watches.h"
#include "engine/display/container/dialog_host.h"
#include "engine/net/http/http_session_registry.h"
#include "engine/vm/context/ozr_context.h"
#include "platform/base/system/users_work.h"
#include "platform/ui/window/window.h"

#include <condition_variable>
#include <deque>

class DeviceSettings;
class InputPanel;
class InvokerLink;
class MainFrame;
class OzrRootWnd;

// Another application in place of the one that runs.
struct ShellOpenUrl : ShellMessage {
    explicit ShellOpenUrl(std::string itsUrl)
        : ShellMessage(ShellMessageKind::OpenUrl), url(std::move(itsUrl)) {}
    std::string url;              // empty: the start form
    std::string origin;           // of the server's script that asks for a file
    bool remembers = false;       // as a bookmark
    bool endsApplication = false; // even when the user then names no other
};

// What scripts set for the runtime as a whole.
struct DeviceState {
    std::atomic<int> httpTimeout{0}; // in seconds; 0: none
    std::atomic<int> usesSystemProxy{1}, dialFlags{3}, retryTime{0};
    std::atomic<int> orientation{0}, indicatorSigns{15}, bars{15};
    std::string dialEntry; // under the context's lock
};

// What the shell leaves to the program around it.
class IShellListener {
public:
    virtual ~IShellListener() = default;
    virtual void OpenUrl(const ShellOpenUrl& request) = 0;
    virtual void SetUpCache() = 0;
    virtual void OnFatalError(const ShellError& error) = 0;
    virtual void End() = 0;
};

class DeviceShell : public OzrShell, public IDialogHost {
public:
    DeviceShell(MainFrame& frame, const DeviceTexts& texts, DeviceSettings& settings,
                IShellListener& listener, const ProxySwitch& proxy);
    ~DeviceShell() override;
    static DeviceShell& Of(const OzrContext& context) { return static_cast<DeviceShell&>(context.Shell()); }

    // From here on the view's input and paints wait for the context's lock.
    void Attach(OzrContext& context);
    void Detach(); // before either of them goes

    // Between these two the application is being stopped, and nothing that it asks for is done.
    void BeginLeaving() { isLeaving_ = true; }
    void EndLeaving();
    bool IsLeaving() const { return isLeaving_; }

    // OzrShell
    bool PostShellMessage(std::unique_ptr<ShellMessage> message) override;
    void WaitForRun(OzrRun& run) override;
    OzrObject* GetWindowObject() override { return records_.FocusedControl(); }
    OzrObject* GetCurrentObject() override { return records_.CurrentForm(); }
    OzrObject* GetObjectAroundGap() override { return records_.AroundGap(); }
    void OnObjectFocused(OzrObject& object) override { records_.OnControlFocused(object); }
    void OnObjectHiding(OzrObject& object) override;
    void AwaitUsersViews() override;
    void OnRequestState(int seconds) override { state.httpTimeout = seconds; }
    void OnCleanup() override;
    std::string GetBannerText() override;
    HttpSessionRegistry* GetSessionRegistry() override { return &sessions_; }
    std::optional<bool> CallHostMethod(OzrObject& object, int method, std::span<OzrData> arguments,
                                       OzrData& result) override;

    // IDialogHost
    void PushForm(OzrDisplayObjectBase& form) override;
    void PopForm(OzrDisplayObjectBase& form) override;
    bool FinishInput() override;
    plat::RECT DialogScreen() const override;
    int DialogFrameSize() const override { return dialogFrameSize_; }
    bool HasDesktopFrames() const override;

    // For any thread.
    plat::HWND View() const { return view_; }
    plat::SIZE ViewSize() const { return viewSize_; }
    int BarsHeight() const { return barsHeight_; }
    bool IsIdle() const;                   // no script runs and no message waits
    void Post(std::function<void()> work); // for the user-interface thread, without waiting
    const DeviceTexts& Texts() const { return texts_; }
    DeviceSettings& Settings() { return settings_; }
    const std::shared_ptr<InvokerLink>& Invoker(); // of the script's thread

    // On the user-interface thread.
    FormHost& Forms() { return forms_; }
    MainFrame& Frame() { return frame_; }
    InputPanel& Panel() { return *panel_; }
    DialogPlace PlaceForDialogs() const;
    void ShowBars(int bars);
    void FollowIndicator();
    NodeRef<OzrObject> CommitFocusedInput(); // the field, when it has another value now
    // False: there is no application to hear it.
    bool RaiseRootEvent(int code, std::initializer_list<std::pair<const char*, int>> values = {});
    bool HearsClose();

    DeviceState state;
    std::string programFolder; // with "dll" and "invoker"

private:
    // device_shell.cpp: the way of messages, and the view
    static plat::LRESULT ViewEntry(plat::HWND window, plat::UINT message, plat::WPARAM wParam,
                                   plat::LPARAM lParam);
    plat::LRESULT ViewProc(plat::HWND window, plat::UINT message, plat::WPARAM wParam, plat::LPARAM lParam);
    bool EraseView(plat::HDC dc) const;
    std::shared_ptr<void> OpenGate(std::chrono::milliseconds patience);
    struct Posted {
        std::unique_ptr<ShellMessage> message;
        plat::UsersWork::Cause cause;
    };
    std::deque<Posted> TakeMessages();
    void ExecuteNext();
    bool HasToWait(Posted& next);
    void RefuseAll();
    int FocusedSipMode();

    // device_shell_executor.cpp: what they ask for
    void Execute(std::unique_ptr<ShellMessage> message);
    void AnswerScript(std::unique_ptr<ShellMessage> message);
    void SyncViews();
    bool SyncViewsForScript();
    void PaintWindows();
    void OnStatus(const ShellStatus& status);
    void OnMachineEnded();

    MainFrame& frame_;
    const DeviceTexts& texts_;
    DeviceSettings& settings_;
    IShellListener& listener_;
    const int dialogFrameSize_;
    HttpSessionRegistry sessions_;
    FormHost forms_;
    FormRecords records_;
    ProcessWatches watches_;
    std::unique_ptr<InputPanel> panel_;
    std::shared_ptr<InvokerLink> invoker_;
    QTimer requestClock_; // ends a request whose time is over
    unsigned activity_ = 0;

    OzrContext* context_ = nullptr;
    OzrRootWnd* root_ = nullptr; // while it has the view
    bool hearsClose_ = false;    // as of the last look at the root
    plat::HWND view_;
    std::atomic<plat::SIZE> viewSize_{};
    std::atomic<int> barsHeight_{0};
    std::atomic<bool> isLeaving_{false};

    std::condition_variable executed_;
    mutable std::mutex mutex_; // guards the rest
    std::deque<Posted> messages_;
    size_t wakes_ = 0; // window messages on their way
    bool isOpen_ = false;
};
