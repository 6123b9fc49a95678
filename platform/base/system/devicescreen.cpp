#include "platform/base/system/devicescreen.h"

#include <utility>

namespace plat {

DeviceScreen& DeviceScreen::Get() {
    static DeviceScreen screen;
    return screen;
}

// The bars at the edges of the work area keep their widths.
void DeviceScreen::Turn(int quarterTurns) {
    const int turned = quarterTurns & 3;
    if (turned == orientation) return;
    if ((turned ^ orientation) & 1) {
        const int right = size.cx - workArea.right, bottom = size.cy - workArea.bottom;
        std::swap(size.cx, size.cy);
        workArea.right = size.cx - right;
        workArea.bottom = size.cy - bottom;
    }
    orientation = turned;
    if (changed) changed();
}

void DeviceScreen::SetPanel(const RECT& place, bool isOn) {
    if (place == panel && isOn == panelOn) return;
    panel = place;
    panelOn = isOn;
    if (changed) changed();
}

} // namespace plat
