// The place of what is typed: a field, and in a grid the row. The user's own keys and taps move it on. What
// scripts do to it is remembered, so that a key that has waited for long can find out whether it still goes
// there.
#pragma once

#include "device/shell/late_keys.h"

class DisplayHost;
class OzrDisplayObjectBase;

class TypingPlace {
public:
    explicit TypingPlace(DisplayHost& host) : host_(host) {}

    static OzrDisplayObjectBase* Field(); // that has the focus now; null: none
    static bool LeadsToLetter(const plat::Input& key);
    static LateKeys::Tap TapOf(const plat::Input& press, LateKeys::Handler handler = 0);

    void OnFirstKey(); // has come, and none waits
    void OnViewsFollowing();
    void OnTaken(); // it has gone, or is hidden

    // All else under the context's lock.
    void OnDelivering(const plat::Input& keyOrPress);
    // Else it does nothing. In a cell, the user may have begun to type since.
    static bool IsAnswered(const LateKeys::Tap& tap, plat::HWND touchedNow = {});
    static bool OnlyLeadsTyping(const LateKeys::Tap& tap); // to a place that is still the same

    enum class Way { There, Along, Nowhere }; // Along: to another field, to which a script has led
    Way WayOf(const plat::Input& input, const LateKeys::Key& late) const;

private:
    void Enter(plat::HWND field);
    Way WayOfText(OzrDisplayObjectBase& field, const LateKeys::Key& late) const;

    DisplayHost& host_;
    plat::HWND field_;
    uint64_t rowMove_ = 0;   // a script's last one that the text there has followed
    bool hasText_ = false;   // which an Enter ends
    uint64_t ledAt_ = 0;     // the last input that had come when scripts led to another field
    unsigned seenCalls_ = 0; // of SetFocus
};
