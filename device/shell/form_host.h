// What the shell does for the visible objects of an application: keys, timers, questions, cursor and scale.
#pragma once

#include "device/shell/script_activity.h"
#include "engine/display/object/display_host.h"
#include "engine/display/object/display_messages.h"

#include <memory>

class KeyQueue;
class ScriptTimers;

class FormHost : public DisplayHost {
public:
    FormHost();
    ~FormHost() override;

    // The function says whether no script runs and no message waits for the shell.
    void Attach(OzrContext& context, plat::HWND view, std::function<bool()> isShellIdle);
    void Detach(); // before either of them goes

    // What the shell hears: each message as it is posted, on that thread, and again when it has been carried
    // out.
    void Notice(const ShellMessage& message) { activity_.Notice(message); }
    plat::UsersWork::Cause CauseOfViews() const { return activity_.CauseOfViews(); }
    void OnAnswering(const ShellMessage& message);
    void OnViewsFollowing();
    bool HoldsUnasked(); // what nobody has asked for, until a code is whole
    void OnMachineEnded();

    // What scripts ask.
    void Show(ShellMessageBox& box);
    void Show(ShellPopup& menu);
    void SetTimer(ShellTimer& request);

    bool IsBusy() const { return activity_.IsBusy(); } // a script has been at work for long
    ScriptTimers& Timers() { return *timers_; }

    bool MayPress(const void* what, plat::HWND button) override;
    void OnPlaceTaken() override;
    void OnPageTurned() override { pageTurn = CauseOfViews() ? activity_.CountScripts() : 0; }
    uint64_t pageTurn = 0; // the last one's script; 0: the user has not caused it
    bool IsCodeUnderWay() const override;
    plat::HWND PlaceOfKeys() const;
    const void* pressed = nullptr; // last, since the focus has come to where it is
    OzrObject* StartOfTab(bool isForward) override { return startOfTab(isForward); }
    std::function<OzrObject*(bool isForward)> startOfTab;
    void SetSipMode(int mode) override;
    std::function<void(int mode)> onSipMode;

private:
    plat::HWND Owner() const;

    plat::HWND view_;
    ScriptActivity activity_;
    std::unique_ptr<KeyQueue> keys_;
    std::unique_ptr<ScriptTimers> timers_;
};
