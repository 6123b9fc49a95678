#include "platform/ui/window/capture.h"

#include "platform/ui/window/window_tree.h"
#include "platform/ui/window/window_widget.h"

namespace plat {

QImage Grab(HWND window) {
    const WindowPtr found = FindWindow(window);
    WindowWidget* host = HostOf(window);
    if (!host) return {};
    const QImage& picture = host->Picture()->Image();
    const double ratio = picture.devicePixelRatio();
    const QPoint corner = CornerOnSurface(*found);
    return picture.copy(QRectF(corner.x() * ratio, corner.y() * ratio, found->place.Width() * ratio,
                               found->place.Height() * ratio)
                            .toRect());
}

} // namespace plat
