// The message box and the pop-up menu of scripts. Both run a loop of their own, and leave their answer in the
// message.
#pragma once

#include "engine/display/object/display_messages.h"
#include "platform/ui/window/window.h"

void ShowMessageBox(ShellMessageBox& box, plat::HWND owner);
void RunPopupMenu(ShellPopup& menu, plat::HWND owner); // at the pointer
