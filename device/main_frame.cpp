#include "device/main_frame.h"

#include "platform/base/devicescreen.h"
#include "platform/ui/window/host.h"

MainFrame::MainFrame() {
    const plat::SIZE screen = plat::DeviceScreen::Get().size;
    view_ = plat::CreateHost(this);
    setCentralWidget(plat::HostWidget(view_));
    setWindowTitle("yoxbrowser");
    const double ratio = devicePixelRatioF(); // the device counts pixels
    resize(qRound(screen.cx / ratio), qRound(screen.cy / ratio));
}
