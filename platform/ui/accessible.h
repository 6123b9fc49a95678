// What screen readers and test robots see: each window is a child of its host widget.
#pragma once

#include "platform/base/types.h"

namespace plat {

void SetAccessibleName(HWND window, TextView name);
Text GetAccessibleName(HWND window); // the window's text when none was set

void InstallAccessibility(); // once, when the first host is made

} // namespace plat
