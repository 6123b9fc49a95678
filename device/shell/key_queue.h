// Keeps what a person or a bar-code reader types whole and in order. A key waits until all that the input
// before it has caused is done, and goes to the place where its stroke began. What comes while a script has
// long been busy is dropped, but never a part of a code.
#pragma once

#include "device/shell/box_keys.h"
#include "device/shell/input_rest.h"
#include "device/shell/script_activity.h"
#include "device/shell/typing_place.h"
#include "engine/display/object/display_host.h"
#include "platform/ui/window/input_guard.h"

class KeyQueue : public plat::InputGuard {
public:
    KeyQueue(ScriptActivity& activity, DisplayHost& host);

    void Attach(OzrContext* context); // null: none any more
    void OnButtonPressed();           // while some input is being delivered
    void OnPlaceTaken();              // of what is being typed
    void OnAnswered();                // a question: its script goes on for the user
    bool IsCodeUnderWay() const;
    void OnFocusGiven(plat::HWND field) { given_ = field; } // in place of the button that was pressed
    plat::HWND Place() const { return place_; }             // where the user types
    void OnViewsFollowing();
    // What a timer or an answer does to the place of a code has to wait until that has arrived whole.
    bool IsFinishingCode();
    BoxKeys& Boxes() { return boxes_; }
    std::function<void()> onCursorFree; // the wait cursor of dropped input is no longer due

    bool Admits(const plat::Input& input) override;
    Verdict Judge(const plat::Input& input) override;
    void OnDelivering(const plat::Input& input) override;
    bool LeadsTyping(const plat::Input& press) const override { return TypingPlace::TapOf(press).spot.item; }
    void OnInterrupted(bool isBox, bool hasTypedOn) override;
    void OnKeysHandedOver() override { places_.OnHandedOver(); }
    void OnResumed(bool wasBox) override;

private:
    bool FollowApplication();
    LateKeys::Handler LongHandler() const;
    bool PressesAgain(const plat::Input& input) const;
    bool AdmitsPress(const plat::Input& input);
    bool AdmitsKey(const plat::Input& input);
    bool AdmitsHeldKey(const plat::Input& input) const;
    Verdict JudgePress(const plat::Input& input);
    Verdict JudgeKey(const plat::Input& input);
    Verdict JudgePlace(const plat::Input& input);
    using Way = TypingPlace::Way;
    Verdict JudgeLate(const plat::Input& input, LateKeys::Key& late, Way way);
    void FollowTaps(const plat::Input& next);
    Verdict JudgeByReceiver(const plat::Input& input);
    Verdict JudgeSpace(const plat::Input& input);
    Verdict JudgeBlank(const plat::Input& input);
    Verdict JudgeInList(const plat::Input& input);
    enum class Company { None, Unknown, Code }; // whether a key has come alone
    Company CompanyOf(const plat::Input& input);
    Company CompanyInList(const plat::Input& input);
    bool IsAtRest();
    void AwaitRest();
    void LosePlace();
    void DropWaiting();
    void EndEntry();
    void ShowWaitCursor();

    ScriptActivity& activity_;
    DisplayHost& host_;
    OzrContext* context_ = nullptr;
    uint64_t droppedInList_ = 0;                      // the last code that was
    uint32_t generation_ = 0, shownGeneration_ = ~0U; // of the application; the one that has shown something

    KeyPlaces places_;
    InputRest rest_;
    LateKeys lateKeys_;
    TypingPlace typingPlace_;
    using Work = std::weak_ptr<const bool>; // ends when all is done that an input has caused
    Work typed_;                            // of the last key
    BoxKeys boxes_;

    int lastKey_ = 0;                           // that was delivered, or VK_LBUTTON for a tap
    std::optional<plat::InputTime> lastLetter_; // none: another key or a tap has come since
    // Neither a key nor a quick tap presses a button again before all is done that the first one has caused.
    struct {
        int key = 0;
        uint64_t lastToRefuse = 0; // the newest input that came before
        Work work = {};
    } press_;
    plat::HWND place_; // had the focus when all was done; null: something has opened or gone since
    plat::HWND given_; // null: the user has gone on

    struct {
        uint64_t code = 0; // 0: none
        int looks = 0;
    } finishing_;
    struct {
        uint64_t code = 0;
        int count = 0;
        QDeadlineTimer time = {};
    } look_; // for the rest of a code

    QTimer restWatch_; // runs until all that the last input has caused is done
    QTimer cursorWatch_;
};
