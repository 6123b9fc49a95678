#include "engine/controls/popups/popup_dialog.h"

#include "platform/ui/services/system.h"
#include "platform/ui/window/host.h"
#include "platform/ui/window/window_widget.h"

#include <QGuiApplication>
#include <QScreen>
#include <algorithm>

PopupDialog::PopupDialog(plat::HWND owner, double scale) : owner_(owner), scale_(scale) {
    setWindowFlags(Qt::Dialog | Qt::CustomizeWindowHint | Qt::WindowTitleHint | Qt::WindowCloseButtonHint);
    setWindowTitle(" "); // an empty one would become the program's name
    const plat::WindowWidget* host = plat::HostOf(owner);
    const double ratio = host ? host->Ratio() : 1;
    const plat::RECT area = plat::GetWindowRect(owner);
    scale_ /= ratio;
    ownerArea_ = QRect(QPoint(area.left, area.top) / ratio, QSize(area.Width(), area.Height()) / ratio);
    screenArea_ = (host ? host->screen() : QGuiApplication::primaryScreen())->availableGeometry();
}

QSize PopupDialog::OuterSize() const {
    const plat::SIZE frame = plat::FrameSize(plat::WS_CAPTION | plat::WS_THICKFRAME, 0);
    return size() + QSize(frame.cx, frame.cy);
}

// Where it cannot fit, its left and upper edges show.
bool PopupDialog::RunAt(QPoint corner) {
    resize(size().boundedTo(screenArea_.size() - (OuterSize() - size())));
    const QSize outer = OuterSize();
    move(std::max(screenArea_.x(), std::min(corner.x(), screenArea_.right() + 1 - outer.width())),
         std::max(screenArea_.y(), std::min(corner.y(), screenArea_.bottom() + 1 - outer.height())));
    return plat::RunModal(*this, owner_) == Accepted;
}
