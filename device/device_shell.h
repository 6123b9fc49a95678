// The host of an application on a screen: takes what scripts ask of the user interface to its thread, and
// knows which control has the focus.
#pragma once

#include "device/shell/form_host.h"
#include "engine/net/http/http_session_registry.h"
#include "engine/vm/context/ozr_context.h"
#include "platform/ui/window/window.h"

#include <deque>

class DeviceShell : public OzrShell {
public:
    ~DeviceShell() override;

    // The view is the window in which forms live. From here on its input and paints wait for the context's
    // lock.
    void Attach(OzrContext& context, plat::HWND view);
    void Detach(); // before either of them goes

    bool PostShellMessage(std::unique_ptr<ShellMessage> message) override;

    OzrObject* GetWindowObject() override;
    void OnObjectFocused(OzrObject& object) override { focused_ = NodeRef<OzrObject>(&object); }
    void OnObjectHiding(OzrObject& object) override;
    HttpSessionRegistry* GetSessionRegistry() override { return &sessions_; }

    FormHost& Forms() { return forms_; }
    plat::HWND View() const { return view_; }
    plat::SIZE ViewSize() const { return viewSize_; } // any thread
    bool IsIdle() const;                              // no script runs and no message waits

    std::function<void(const std::string& title)> onTitle; // of the application, in the engine's code page
    std::function<void()> onEnd;                           // the application has ended

private:
    static plat::LRESULT ViewEntry(plat::HWND window, plat::UINT message, plat::WPARAM wParam,
                                   plat::LPARAM lParam);
    plat::LRESULT ViewProc(plat::HWND window, plat::UINT message, plat::WPARAM wParam, plat::LPARAM lParam);
    bool EraseView(plat::HDC dc) const;
    std::shared_ptr<void> OpenGate(std::chrono::milliseconds patience);

    void ExecuteNext();
    void Execute(std::unique_ptr<ShellMessage> message);
    void ShowError(const ShellError& error);
    void SyncViews();
    void RestoreFocus();
    void RefuseAll();

    HttpSessionRegistry sessions_{OzrHttpSettings("yoxbrowser")};
    FormHost forms_;
    OzrContext* context_ = nullptr;
    plat::HWND view_;
    std::atomic<plat::SIZE> viewSize_{};
    NodeRef<OzrObject> focused_; // under the context's lock

    mutable std::mutex mutex_; // guards the rest
    std::deque<std::unique_ptr<ShellMessage>> messages_;
    size_t wakes_ = 0; // window messages on their way
    bool isOpen_ = false;
};
