// The device's screen as the programs see it: the main frame takes its size from here.
#pragma once

#include "platform/base/types.h"

namespace plat {

struct DeviceScreen {
    SIZE size{480, 640};

    static DeviceScreen& Get(); // on the UI thread only
};

} // namespace plat
