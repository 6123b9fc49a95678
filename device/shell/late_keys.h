// What has come while a handler had long been at work, until its turn comes. Only then can be seen whether it
// still finds the place for which it was meant.
#pragma once

#include "engine/display/input/tap_spot.h"
#include "platform/ui/window/input_queue.h"

#include <deque>
#include <optional>

class LateKeys {
public:
    using Handler = uint64_t; // as they are counted; 0: none has long been at work

    // A key, or all letters of a code.
    struct Key {
        uint64_t code, number; // the first letter's number among all input
        Handler handler;       // that was at work then
        plat::InputTime time = {};
        bool isCode = false, isDropped = false;
        uint64_t previous = 0; // code, which it has followed as if in time; 0: none
    };
    struct Tap {
        uint64_t number;
        Handler handler;
        plat::InputTime time;
        plat::HWND window;
        plat::POINT place; // in its client area
        TapSpot spot = {};
    };

    // As they come.
    void OnKey(const plat::Input& key, Handler handler);
    bool OnTap(const Tap& tap); // true: it waits for its own turn, since it is on a field or a cell

    // As their turn comes.
    Key* Find(uint64_t code);                        // null: it came in time
    std::optional<Tap> TakeTap(uint64_t nextNumber); // that came before that input, and was dropped
    std::optional<Tap> TakeWaitingTap(uint64_t number);

    // What follows something that was dropped was meant for what that would have shown. So it is dropped,
    // too, until that handler has ended and there was a pause.
    void Refuse(plat::InputTime time, Handler handler);
    bool IsRefused(plat::InputTime time, uint64_t code, const Key* late); // for each key, in order

    bool HasTaps() const { return !taps_.empty(); }
    bool HasWaitingTaps() const { return !waitingTaps_.empty(); }
    bool HasTapsIn(Handler handler) const;
    void OnKeysDropped(); // all that wait
    void OnDropped();     // taps, too

private:
    std::deque<Key> keys_;
    std::deque<Tap> taps_, waitingTaps_; // those that were dropped, and the others
    Handler now_ = 0;                    // when the last stroke began
    Key last_{};                         // that has come, late or not
    Handler refusedIn_ = 0;
    uint64_t refusedCode_ = 0;
    plat::AwaitedPause pause_, pauseBeforeCode_;
};
