// What the methods of visible objects ask of the shell, beside the message box.
#pragma once

#include "engine/vm/context/shell_messages.h"

// The answer is the number of the chosen item, or 0.
struct ShellPopup : ShellMessage {
    struct Item {
        int id = 0;       // its path in base 100: 203 is the third item under the second
        std::string text; // "-" is a line; "*" in front ticks it, "~" makes it grey
        std::vector<Item> items = {};
    };
    ShellPopup() : ShellMessage(ShellMessageKind::Popup) {}
    std::vector<Item> items;
};

// Starts or replaces the object's timer.
struct ShellTimer : ShellMessage {
    ShellTimer(OzrObject& itsObject, int itsTenths)
        : ShellMessage(ShellMessageKind::Timer), object(&itsObject), tenths(itsTenths) {}
    NodeRef<OzrObject> object;
    int tenths; // of a second; 0 and less: it stops
};
