// What has just opened, closed or gone: nobody answers what he has not seen. Of a code that was under way
// then the rest is dropped. What nobody has asked for hears nothing before the user has paused.
#pragma once

#include "platform/ui/window/input_queue.h"

class Interruption {
public:
    void OnOpened(bool isAwaited); // by the user's own key or tap, behind which he has typed nothing
    void OnSeen();                 // a busy machine shows it late
    void OnClosed(uint64_t code);  // whose rest may still come; 0: none went there
    void OnTakenAway() { pause_ = plat::AwaitedPause(last_); } // the field that was typed into
    void OnHandedOver() { *this = {}; }                        // the pop-up goes on with what is typed

    bool IsAwaited() const { return opened_ == 0 || isAwaited_; }
    bool DropsKey(const plat::Input& key); // asked once for each, as it comes
    bool DropsTap(plat::InputTime made) const;
    void OnStray(const plat::Input& key); // a text that answers nothing

private:
    bool isAwaited_ = true;
    int64_t opened_ = 0;   // milliseconds; 0: it has closed
    plat::InputTime last_; // key
    plat::AwaitedPause pause_;
};
