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

int TrackPopupMenu(const std::vector<MenuItem>& items, POINT screen, HWND owner); // 0: nothing chosen

} // namespace plat
