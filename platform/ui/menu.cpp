#include "platform/ui/menu.h"
#include "platform/ui/unbuilt.h"
#pragma GCC diagnostic ignored "-Wunused-parameter"

namespace plat {

int TrackPopupMenu(const std::vector<MenuItem>& items, POINT screen, HWND owner) {
    Unbuilt(__func__);
}

} // namespace plat
