// What has just opened, closed or gone: nobody answers what he has not seen. Of a code that was under way
// then the rest is dropped. What nobody has asked for hears nothing before the user has paused.
#pragma once

#include "platform/ui/window/input_queue.h"

class Interruption {
public:
    void OnOpened(bool isAwaited); // by the user's own key or tap, behind which he has typed nothing
    void OnClosed(uint64_t code);  // whose rest may still come; 0: none went there
    void OnUnseen() { last_ = plat::InputTime::Now(), AwaitPause(); } // something has just changed
    void OnTapped(bool wasLost) { pause_ = isAwaited_ || wasLost ? plat::AwaitedPause() : pause_; }
    void AwaitPause() { pause_ = plat::AwaitedPause(last_); }

    bool IsAwaited() const { return isAwaited_; }
    bool DropsKey(const plat::Input& key); // asked once for each, as it comes
    bool DropsTap(plat::InputTime made) const {
        return !isAwaited_ && plat::AwaitedPause(pause_).Drops(made);
    }

private:
    bool isAwaited_ = true; // or has closed
    plat::InputTime last_;  // key, or change
    plat::AwaitedPause pause_;
};
