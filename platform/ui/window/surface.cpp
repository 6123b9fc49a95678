#include "platform/ui/window/surface.h"

#include <algorithm>
#include <atomic>

namespace plat {

uint64_t Surface::NewUser() {
    static std::atomic<uint64_t> last{0};
    return ++last;
}

QPainter& Surface::PainterFor(uint64_t user, bool& isNew) {
    isNew = !painter_ || user != user_;
    if (!painter_) painter_ = std::make_unique<QPainter>(&image_);
    user_ = user;
    return *painter_;
}

void Surface::Resize(int width, int height) {
    const double ratio = image_.devicePixelRatio();
    const QSize size(std::max(1, qRound(width * ratio)), std::max(1, qRound(height * ratio)));
    if (size == image_.size()) return;
    painter_.reset();
    const QSize old = image_.size();
    QImage resized = image_.copy(QRect(QPoint(0, 0), size));
    if (old.isEmpty()) resized.fill(Qt::white);
    resized.setDevicePixelRatio(ratio);
    image_ = std::move(resized);
}

} // namespace plat
