#include "engine/controls/control_windows.h"

#include "platform/base/text/codepage.h"
#include "platform/ui/controls/controls.h"
#include "platform/ui/window/input.h"
#include "platform/ui/window/window.h"

#include <algorithm>

bool IsDigitKey(int virtualKey) {
    return (virtualKey >= '0' && virtualKey <= '9') ||
           (virtualKey >= plat::VK_NUMPAD0 && virtualKey < plat::VK_MULTIPLY);
}

void SetCaption(plat::HWND button, const OzrData& title) {
    plat::SetWindowText(button, plat::FromNarrow(title.GetText()));
}

int ScaleEvenly(int units, const DeviceScaler& scaler) {
    return std::min(scaler.ScaleByFirstFactor(units), scaler.ScaleBySecondFactor(units));
}

void ScaleMarks(plat::HWND control, const DeviceScaler& scaler) {
    plat::SetControlScale(control, ScaleEvenly(DeviceScaler::one, scaler) / double(DeviceScaler::one));
}
