// What the visible objects of an application share with the program that shows them. It outlives the root.
#pragma once

#include "engine/display/scale/screen_scale.h"

#include <atomic>

class OzrObject;

class DisplayHost {
public:
    virtual ~DisplayHost() = default;

    // Asked when a key or a click is to press a button, or is for the form. False: that has been pressed
    // before, and not all was done yet when this one came. A button's title may say that each counts.
    virtual bool MayPress(const void* /*what*/, plat::HWND /*button*/ = {}) { return true; }
    // While the views are brought up to date: what is being typed into goes, or now shows something else,
    // such as another row. Unless the user's own key or tap has done it, what is typed on without a pause is
    // dropped.
    virtual void OnPlaceTaken() {}
    virtual bool IsCodeUnderWay() const { return false; } // or a word by hand
    virtual void OnPageTurned() {}                        // a script has shown or hidden one
    // Where Tab goes on when the control that had the focus has gone. Null: at whatever has it.
    virtual OzrObject* StartOfTab(bool /*isForward*/) { return nullptr; }
    // What a field asks of the soft input panel: the upper half of its IMEMode, left where it stands.
    virtual void SetSipMode(int /*mode*/) {}

    ScreenScale scale;                        // under the context's lock
    bool usesMouse = true;                    // else the pointer is hidden and the right button says nothing
    std::atomic<bool> showsWaitCursor{false}; // from SetCursor to ResetCursor
    std::atomic<unsigned> focusCalls{0};      // SetFocus of scripts
    unsigned shownPages = 0;                  // containers that have come into view
};
