// Keys and taps wait in order, as everywhere, until all is done that the one before has caused. The rules are
// in docs/internals/forms.md.
#pragma once

#include "device/shell/box_keys.h"
#include "device/shell/script_activity.h"
#include "platform/ui/window/input_guard.h"

#include <optional>
#include <vector>

class OzrContext;

class KeyQueue : public plat::InputGuard {
public:
    explicit KeyQueue(ScriptActivity& activity);

    void Attach(OzrContext* context);                   // null: none any more
    bool MayPress(const void* what, plat::HWND button); // while some input is being delivered
    void OnPlaceTaken();                                // of what is being typed
    void OnViewsFollowing();
    bool IsCodeUnderWay() const;                // or a word by hand
    bool HoldsUnasked();                        // what a timer or an answer wants to show
    plat::HWND Place() const { return place_; } // that had the focus before the views began to follow
    BoxKeys& Boxes() { return boxes_; }
    std::function<void()> onCursorFree; // the wait cursor is no longer due

    bool Admits(plat::Input& input) override;
    Verdict Judge(const plat::Input& input) override;
    void OnDelivering(const plat::Input& input) override;
    bool LeadsTyping(const plat::Input& press) const override;
    void OnInterrupted(bool isBox, bool hasGoneOn) override;
    void OnKeysHandedOver() override { interruption_.OnClosed(0); }
    void OnResumed(bool wasBox) override;

private:
    bool FollowApplication();
    bool IsAtRest(); // all is done that came before
    bool HasLedOn(const plat::Input& second) const;
    bool IsPressedAgain(const plat::Input& input, const void* what = nullptr) const;
    bool IsInText() const;
    bool IsReadAgain(const plat::Input& first) const;
    Verdict JudgeSpace(const plat::Input& input) const;
    void EndEntry();
    void ShowWaitCursor();

    ScriptActivity& activity_;
    OzrContext* context_ = nullptr;
    uint32_t generation_ = 0; // of the application
    Interruption interruption_;
    BoxKeys boxes_{interruption_};

    struct Pressed {
        plat::Input input;
        std::weak_ptr<const bool> work; // ends when all is done that it has caused
        uint64_t last;                  // input that came before, or from a finger that has gone on since
        bool isLoneEnter;               // and ends no text
        plat::AwaitedPause pause = {};  // of that finger
        const void* what = nullptr;     // a button, or a key of the form
    };
    std::vector<Pressed> pressed_; // since something was typed; the last one is what is being delivered
    uint64_t newest_ = 0;          // input that has come
    uint64_t lost_ = 0;            // up to here, what is typed has no place before the next tap

    uint64_t begun_ = 0; // the code of which a letter has been delivered
    plat::Text read_;    // of it so far
    plat::HWND readInto_;
    bool isHolding_ = false;
    plat::HWND place_;

    struct Wait {
        int64_t since;
        uint64_t scripts;
    };
    std::optional<Wait> wait_;
    QTimer cursorWatch_;
};
