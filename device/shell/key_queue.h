// Keeps what a person or a bar-code reader types whole and in order. A key waits until all that the input
// before it has caused is done, and goes to the place where its stroke began. What comes while a script has
// long been busy is dropped, but never a part of a code.
#pragma once

#include "device/shell/box_keys.h"
#include "device/shell/input_rest.h"
#include "device/shell/script_activity.h"
#include "platform/ui/window/input_guard.h"

#include <deque>

class KeyQueue : public plat::InputGuard {
public:
    explicit KeyQueue(ScriptActivity& activity);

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
    void OnInterrupted(bool isBox) override;
    void OnResumed(bool wasBox) override;

private:
    bool FollowApplication();
    bool IsOverdue() const;
    bool PressesAgain(const plat::Input& input) const;
    bool AdmitsKey(const plat::Input& input);
    bool AdmitsHeldKey(const plat::Input& input) const;
    bool MayWaitLong(const plat::Input& input) const;
    bool HasLostItsField(const plat::Input& input);
    Verdict JudgeKey(const plat::Input& input);
    Verdict JudgeSpace(const plat::Input& input) const;
    Verdict JudgeInList(const plat::Input& input) const;
    enum class Company { None, Unknown, Code }; // whether a key has come alone
    Company CompanyOf(const plat::Input& input) const;
    Company CompanyInList(const plat::Input& input) const;
    bool IsAtRest();
    void AwaitRest();
    void LosePlace();
    void ShowWaitCursor();

    ScriptActivity& activity_;
    OzrContext* context_ = nullptr;
    uint32_t generation_ = 0, shownGeneration_ = ~0U; // of the application; the one that has shown something

    KeyPlaces places_;
    InputRest rest_;
    bool isLate_ = false, isWordOpen_ = false; // the last stroke; until Enter or Tab
    std::deque<uint64_t> late_; // codes of the strokes that came while a script had long been at work
    uint64_t costly_ = 0;       // the last script for which input was dropped
    uint64_t awaited_ = 0;      // the last one during which the user has gone on typing
    using Work = std::weak_ptr<const bool>; // ends when all is done that an input has caused
    Work typed_;                            // of the last key
    BoxKeys boxes_;

    int lastKey_ = 0; // that was delivered, or VK_LBUTTON for a tap
    // Neither a key nor a quick tap presses a button again before all is done that the first one has caused.
    struct {
        int key = 0;
        uint64_t lastToRefuse = 0; // the newest input that came before
        Work work = {};
    } press_;
    uint64_t newest_ = 0; // the number of the last input that has come
    plat::HWND place_;    // had the focus when all was done; null: something has opened or gone since
    plat::HWND given_;    // null: the user has gone on

    struct {
        uint64_t code = 0; // 0: none
        int looks = 0;
    } finishing_;

    QTimer restWatch_; // runs until all that the last input has caused is done
    QTimer cursorWatch_;
};
