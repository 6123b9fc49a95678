#include "platform/ui/drawing/pixels.h"

#include "platform/ui/drawing/dc.h"

namespace plat {

std::span<uint32_t> PixelsOf(HBITMAP section) {
    if (!section) return {};
    QImage& image = section->surface->Image();
    return {reinterpret_cast<uint32_t*>(image.bits()), static_cast<size_t>(image.sizeInBytes()) / 4};
}

std::optional<RECT> GetPrinterPage(HDC dc) {
    const QPainter* painter = dc->IsPicture() ? nullptr : dc->Begin();
    if (!painter) return {};
    const QRect whole(0, 0, painter->device()->width(), painter->device()->height());
    const QRect page = painter->combinedTransform().inverted().mapRect(whole);
    return RECT{page.x(), page.y(), page.x() + page.width(), page.y() + page.height()};
}

} // namespace plat
