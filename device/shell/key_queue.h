// Keeps what a person or a bar-code reader types whole and in order. A key waits until all that the input
// before it has caused is done. What comes while a script has long been busy is dropped, but never a part of
// a code.
#pragma once

#include "device/shell/script_activity.h"
#include "platform/ui/window/input_guard.h"

#include <QEvent>
#include <QObject>
#include <QTimer>

class KeyQueue : public plat::InputGuard, private QObject {
public:
    explicit KeyQueue(const ScriptActivity& activity);

    void Attach(OzrContext* context); // null: none any more
    void OnButtonPressed();           // while some input is being delivered
    void OnRowButtonPushed() { pressAwaitsRest_ = true; }
    void OnPlaceTaken(); // of what is being typed
    bool IsUsersWork() const { return restWatch_.isActive(); }
    bool IsCodeUnderWay() const;
    void OnViewsFollowing();
    std::function<void()> onCursorFree; // the wait cursor of dropped input is no longer due

    bool Admits(const plat::Input& input) override;
    Verdict Judge(const plat::Input& input) override;
    void OnDelivering(const plat::Input& input) override;
    void OnInterrupted() override;

private:
    // The desktop's time where there is one: this thread may hear of a key late.
    struct Moment {
        uint64_t stamp = 0;
        ScriptActivity::Clock::time_point heard{};
        static Moment Now(uint64_t stamp) { return {stamp, ScriptActivity::Clock::now()}; }
        int64_t MillisecondsAfter(const Moment& earlier) const;
        Moment MovedToNow() const;
    };

    bool eventFilter(QObject* watched, QEvent* event) override;
    bool MissesItsBox(const QWidget& widget, QEvent::Type type);
    bool FollowApplication();
    bool AdmitsKey(const plat::Input& input);
    bool IsHeldKey(const plat::Input& input, const Moment& now);
    bool ContinuesCode(const Moment& now);
    bool PressesAgain(const plat::Input& input) const;
    Verdict JudgePress();
    bool IsAtRest();
    void ShowWaitCursor();

    const ScriptActivity& activity_;
    OzrContext* context_ = nullptr;
    uint32_t generation_ = 0;
    bool isStarting_ = true; // the application has not shown anything yet

    Moment lastKey_;
    int lastKeyCode_ = 0;
    Moment lastPress_;
    Moment lastRelease_;
    bool isRepeating_ = false;
    plat::HWND page_;              // where it went down
    bool isFromElsewhere_ = false; // the held key went down before the keyboard changed hands
    bool dropsCode_ = false;       // the keys that follow closely, too
    int longestGap_ = 0;           // how closely, in milliseconds
    bool wasForBox_ = false;       // the last key went to a box or a menu

    const QWidget* pressedBox_ = nullptr; // box or menu; only to compare, as it may be gone
    ScriptActivity::Clock::time_point tapsCountFrom_;

    int deliveredKey_ = 0;         // the last input was this key
    bool pressAwaitsRest_ = false; // the last input was a key or a text, or has pushed a button in a row
    int pressingKey_ = 0;          // it has pressed a button
    uint64_t lastToRefuse_ = 0;    // the newest input that came before that button's Touch was handled
    uint64_t newestInput_ = 0;

    bool isWaitingForRest_ = false; // the first input in the queue
    ScriptActivity::Clock::time_point waitsSince_;
    uint64_t scriptsBefore_ = 0;

    QTimer restWatch_; // runs until all that the last input has caused is done
    QTimer cursorWatch_;
};
