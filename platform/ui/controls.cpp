#include "platform/ui/controls.h"
#include "platform/ui/unbuilt.h"
#pragma GCC diagnostic ignored "-Wunused-parameter"

namespace plat {

void RegisterSystemClasses() {}
HWND ComboBox_GetList(HWND combo) {
    Unbuilt(__func__);
}

} // namespace plat
