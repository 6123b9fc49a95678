// The commands of an edit window that have a menu and keys: undo, cut, copy, paste and clear.
#pragma once

#include "engine/core/object/context_services.h"
#include "platform/base/types.h"

struct EditAbilities {
    bool isEditable = true;
    bool canUndo = false;
};

// Opens the menu at a point of the window's client area, and says which message the user wants sent to it, or
// 0. Scripts go on meanwhile: the window and its object may be gone afterwards.
plat::UINT AskEditCommand(IOzrMessages& messages, plat::HWND edit, plat::POINT point,
                          EditAbilities abilities);

// WM_UNDO, WM_CUT, WM_COPY or WM_PASTE for the key that is being pressed; 0 for others.
plat::UINT EditCommandOfKey(int virtualKey);
