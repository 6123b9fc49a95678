#include "platform/base/system/devicescreen.h"

plat::DeviceScreen& plat::DeviceScreen::Get() {
    static DeviceScreen screen;
    return screen;
}
