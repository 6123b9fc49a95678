#include "engine/controls/fields/edit_menu.h"

#include "platform/base/text/codepage.h"
#include "platform/ui/controls/controls.h"
#include "platform/ui/services/clipboard.h"
#include "platform/ui/services/menu.h"
#include "platform/ui/window/input.h"
#include "platform/ui/window/window.h"

plat::UINT AskEditCommand(IOzrMessages& messages, plat::HWND edit, plat::POINT point,
                          EditAbilities abilities) {
    enum Caption { Undo = 201, Cut, Copy, Paste, Clear };
    const auto item = [&](plat::UINT command, Caption caption, bool isPossible) {
        return plat::MenuItem{.id = static_cast<int>(command),
                              .text = plat::FromNarrow(messages.Format("PKG", caption)),
                              .isGrayed = !isPossible};
    };
    int start = 0, end = 0;
    plat::Edit_GetSel(edit, start, end);
    const bool isEditable = abilities.isEditable, hasSelection = start != end;
    const bool mayCopy = hasSelection && !(plat::GetStyle(edit) & plat::ES_PASSWORD);
    const int chosen =
        plat::TrackPopupMenu({item(plat::WM_UNDO, Undo, isEditable && abilities.canUndo),
                              {.isSeparator = true},
                              item(plat::WM_CUT, Cut, isEditable && mayCopy),
                              item(plat::WM_COPY, Copy, mayCopy),
                              item(plat::WM_PASTE, Paste, isEditable && plat::HasClipboardText()),
                              item(plat::WM_CLEAR, Clear, isEditable && hasSelection)},
                             plat::MapPoint(edit, {}, point), edit, plat::KeysOfMenu::Owner);
    return static_cast<plat::UINT>(chosen);
}

plat::UINT EditCommandOfKey(int virtualKey) {
    if (!plat::IsKeyDown(plat::VK_CONTROL) || plat::IsKeyDown(plat::VK_SHIFT) ||
        plat::IsKeyDown(plat::VK_MENU))
        return 0;
    switch (virtualKey) {
    case 'Z': return plat::WM_UNDO;
    case 'X': return plat::WM_CUT;
    case 'C': return plat::WM_COPY;
    case 'V': return plat::WM_PASTE;
    default: return 0;
    }
}
