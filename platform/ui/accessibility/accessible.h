// What screen readers and test robots see: each window is a child of its host widget.
#pragma once

#include "platform/base/types.h"

namespace plat {

void SetAccessibleName(HWND window, TextView name);
// The window's text when none was set; an edit field's text is its content, not its name.
Text GetAccessibleName(HWND window);

void InstallAccessibility();     // once, when the first host is made
void AnnounceFocus(HWND window); // it has the keyboard now

} // namespace plat
