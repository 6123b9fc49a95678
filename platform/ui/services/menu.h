// Pop-up menus.
#pragma once

#include "platform/base/types.h"

#include <vector>

namespace plat {

struct MenuItem {
    int id = 0;
    Text text = {};
    bool isChecked = false, isGrayed = false, isSeparator = false;
    std::vector<MenuItem> sub = {};
};

// Who has the keyboard, with its input method, while the menu is open.
enum class KeysOfMenu { Menu, Owner };
int TrackPopupMenu(const std::vector<MenuItem>& items, POINT screen, HWND owner,
                   KeysOfMenu keys = KeysOfMenu::Menu); // 0: nothing chosen

} // namespace plat
