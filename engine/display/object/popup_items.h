// From the arguments of popupMenu to the items of its menu.
#pragma once

#include "engine/display/object/display_messages.h"

class PopupItems {
public:
    // An object with children stands for these; each of them that has children opens a menu of its own.
    void Add(const OzrData& argument);

    std::vector<ShellPopup::Item> items;
    bool isTooDeep = false; // such items are left out

private:
    void AddObject(std::vector<ShellPopup::Item>& menu, int id, OzrObject& object);

    int lastId_ = 0;
};
