#include "device/main_frame.h"

#include "platform/base/devicescreen.h"
#include "platform/ui/host.h"

#include <QCloseEvent>

MainFrame::MainFrame() {
    const plat::SIZE screen = plat::DeviceScreen::Get().size;
    view_ = plat::CreateHost(this);
    setCentralWidget(plat::HostWidget(view_));
    setWindowTitle("yoxbrowser");
    resize(screen.cx, screen.cy);
}

void MainFrame::closeEvent(QCloseEvent* event) {
    event->accept();
    if (onClose) onClose();
}
