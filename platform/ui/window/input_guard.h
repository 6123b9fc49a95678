// Lets a program say when the input of a top-level window, and of those that it owns, may go on. Input keeps
// its order: what must wait holds up all behind it, but for mouse moves, which are dropped.
#pragma once

#include "platform/ui/window/input_queue.h"

class QWidget;

namespace plat {

class InputGuard {
public:
    virtual ~InputGuard() = default;

    // As soon as it comes, to note what a press is made on. False: it is dropped.
    virtual bool Admits(Input& input) = 0;

    // When its turn has come, and again and again while it waits.
    enum class Verdict { Deliver, Wait, Drop };
    virtual Verdict Judge(const Input& input) = 0;
    virtual void OnDelivering(const Input& input) = 0;
    virtual bool LeadsTyping(const Input& /*press*/) const { return false; } // it is on a field

    // A box or a menu opens, or another top-level window. If something waits, the user has gone on; taps have
    // been dropped.
    virtual void OnInterrupted(bool isBox, bool hasGoneOn) = 0;
    virtual void OnKeysHandedOver() {}         // the box goes on with what is being typed
    virtual void OnResumed(bool /*wasBox*/) {} // it has closed
};

void SetInputGuard(HWND topLevel, InputGuard* guard); // null: none
HWND WindowTouchedNow(const Input& press);            // it may have waited
std::weak_ptr<const void> PressedRow();               // of a list, by the last press; it may have moved
bool HasInputQueue(const QWidget& widget);            // else it is one of Qt's own, which no guard hears of

// For all windows that have a guard.
bool AreKeysWaiting();              // presses, or texts of an input method
bool IsInputWaiting();              // also taps, and keys that go up
uint64_t NextWaitingCode();         // 0: none, or something else is next
Text WaitingRest(const Input& key); // the next letters of its code
void DropWaitingKeys();
// For a box that opens by a key: what is typed behind that is for the box, also before it shows.
void HandKeysOver(QWidget& box);

// For the window layer, when such a window opens and closes.
void InterruptInput(bool isBox);
void ResumeInput(bool wasBox);

} // namespace plat
