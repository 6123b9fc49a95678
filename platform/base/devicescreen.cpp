#include "platform/base/devicescreen.h"

namespace plat {

DeviceScreen& DeviceScreen::Get() {
    static DeviceScreen screen;
    return screen;
}

} // namespace plat
