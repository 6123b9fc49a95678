// What somebody types while a handler has long been at work. Text waits for the field that has the focus in
// the end, and so do the keys that move in it, or in a list. All else would start something that nobody has
// seen yet, and what follows it was meant for that.
#pragma once

#include "platform/ui/window/input_queue.h"

#include <deque>

class LateKeys {
public:
    using Handler = uint64_t; // as they are counted; 0: none has long been at work

    // What scripts have done so far to the place where the user types.
    struct Moves {
        unsigned ofFocus = 0, ofRows = 0; // below the cursors of grids
    };

    // A key, or all letters of a code.
    struct Key {
        uint64_t code;
        Moves before;      // it came
        bool isForControl; // only what that does by itself: a page up or down, an Enter without text before
        bool isCode = false;
    };

    // As a key comes. False: it is dropped, like all that follows while the same handler is at work.
    bool Admits(const plat::Input& key, Handler handler, const Moves& moves);
    void OnPlaceChosen() { hasText_ = false; } // by a tap: an Enter ends no text there
    void Refuse(Handler handler) { refusedIn_ = handler; }
    bool HasRefused(Handler handler) const { return refusedIn_ == handler; }

    const Key* Find(uint64_t code); // when its turn has come; null: it came in time
    void OnDropped();               // all that waits

private:
    std::deque<Key> waiting_;
    bool isLate_ = false;  // the last stroke
    bool hasText_ = false; // since the last Enter, Tab or command
    Handler refusedIn_ = 0;
};
