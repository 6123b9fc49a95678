// The device's screen as the programs see it: the main frame takes its size from here, tests set it.
#pragma once

#include "platform/base/types.h"

#include <functional>

namespace plat {

struct DeviceScreen {
    SIZE size{480, 640};
    RECT workArea{0, 0, 480, 640};
    int orientation = 0; // quarter turns
    int dpi = 96;
    RECT panel{}; // of the soft input panel
    bool panelOn = false;
    std::function<void()> changed;

    void Turn(int quarterTurns); // width and height swap
    void SetPanel(const RECT& place, bool isOn);

    static DeviceScreen& Get(); // on the UI thread only
};

} // namespace plat
