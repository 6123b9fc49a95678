// How keys choose among lines of text, in an open list as in a closed drop-down list.
#pragma once

#include "platform/base/types.h"

#include <functional>

namespace plat {

struct Lines {
    int count = 0;
    int current = -1; // -1: none
    int page = 1;     // lines that a page key leads on
};

// For the keys from VK_PRIOR to VK_DOWN. There is at least one line.
int LineAfterKey(const Lines& lines, int key);

// The next line that begins with the character, in any letter case; after the last one comes the first. -1:
// none.
int LineAfterCharacter(const Lines& lines, char16_t character, const std::function<TextView(int)>& textOf);

} // namespace plat
