#include "platform/ui/controls.h"

#include "platform/ui/ctl_common.h"
#include "platform/ui/input.h"

namespace plat {

void RegisterSystemClasses() {
    const HCURSOR arrow = LoadCursor(CursorKind::Arrow), beam = LoadCursor(CursorKind::IBeam);
    RegisterClassEx({.lpfnWndProc = ButtonProc, .hCursor = arrow, .lpszClassName = "BUTTON"});
    RegisterClassEx({.style = CS_DBLCLKS, .lpfnWndProc = EditProc, .hCursor = beam, .lpszClassName = "EDIT"});
}

} // namespace plat
