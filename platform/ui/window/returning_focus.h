// A focus that comes back by itself, when what took it has closed. Nobody has asked for it, so whoever asks
// goes first.
#pragma once

#include "platform/base/types.h"

namespace plat {

void ReturnFocus(HWND window);
bool IsFocusReturning(); // while WM_SETFOCUS tells of that

} // namespace plat
