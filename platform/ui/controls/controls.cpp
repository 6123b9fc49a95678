#include "platform/ui/controls/controls.h"

#include "platform/ui/controls/ctl_common.h"
#include "platform/ui/window/input.h"

namespace plat {

void RegisterSystemClasses() {
    const HCURSOR arrow = LoadCursor(CursorKind::Arrow), beam = LoadCursor(CursorKind::IBeam);
    constexpr UINT wholly = CS_HREDRAW | CS_VREDRAW; // their edges and texts move with their size
    const WNDCLASSEX classes[] = {
        {.style = wholly, .lpfnWndProc = ButtonProc, .hCursor = arrow, .lpszClassName = "BUTTON"},
        {.style = CS_DBLCLKS, .lpfnWndProc = EditProc, .hCursor = beam, .lpszClassName = "EDIT"},
        {.style = CS_DBLCLKS, .lpfnWndProc = ListBoxProc, .hCursor = arrow, .lpszClassName = "LISTBOX"},
        {.style = wholly, .lpfnWndProc = ComboBoxProc, .hCursor = arrow, .lpszClassName = "COMBOBOX"},
        {.lpfnWndProc = TabControlProc, .hCursor = arrow, .lpszClassName = "SysTabControl32"},
    };
    for (const WNDCLASSEX& each : classes) RegisterClassEx(each);
}

} // namespace plat
