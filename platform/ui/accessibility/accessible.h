// What screen readers and test robots see: each window is a child of its host widget.
#pragma once

#include "platform/base/types.h"

namespace plat {

void InstallAccessibility();     // once, when the first host is made
void AnnounceFocus(HWND window); // it has the keyboard now

} // namespace plat
