// One key message, with what the key means for the object that gets it.
#pragma once

#include "platform/ui/window/message.h"

class OzrDisplayObjectBase;

namespace NavigationKey { // the numbers that NextTabKey, PrevTabKey and AltKey take
enum : int {
    None = 0,
    Tab = 1,
    Enter = 2,
    F1 = 3,
    Escape = 15,
    Home = 16,
    PageUp,
    PageDown,
    ShiftTab,
    End = 37
};
}

struct KeyEventArgs {
    enum Direction { Stay = 0, Next = 1, Previous = 2 };

    // Reads Shift, Ctrl and Alt as they are now. Without an object the key has no direction.
    KeyEventArgs(plat::HWND itsWindow, plat::UINT itsMessage, plat::WPARAM key, plat::LPARAM data,
                 const OzrDisplayObjectBase* object);
    static KeyEventArgs MadeUpTab(plat::HWND window); // for a field that moves on by itself

    plat::HWND window;
    plat::UINT message;
    plat::WPARAM wParam;
    plat::LPARAM lParam;
    int virtualKey;
    int navigationKey = NavigationKey::None;
    std::string_view name; // as scripts hear it; empty: none
    bool shift, ctrl, alt;
    Direction direction = Stay;  // where the focus is to go
    bool isFromProperty = false; // NextTabKey or PrevTabKey has said so, not Tab itself

private:
    void FindDirection(const OzrDisplayObjectBase& object);
};
