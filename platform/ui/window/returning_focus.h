// A focus that comes back by itself, when what took it has closed. Nobody has asked for it, so whoever asks
// goes first.
#pragma once

#include "platform/base/types.h"

namespace plat {

void ReturnFocus(HWND window);
bool IsFocusReturning();          // while WM_SETFOCUS tells of that
HWND GetFocusToCome(HWND window); // who has it, or gets it back in that window's top-level one

} // namespace plat
