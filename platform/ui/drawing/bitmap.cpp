// Bitmaps, their rows as bytes, and copying from picture to picture.
#include "platform/ui/drawing/dc.h"
#include "platform/ui/drawing/pictures.h"

namespace plat {

namespace {

constexpr int longestSide = 0x7FFF;
constexpr int64_t mostPixels = 1 << 27;

// Rows lie in memory from the bottom up, each padded to four bytes.
size_t RowBytes(int width, int bits) {
    return (static_cast<size_t>(width) * static_cast<size_t>(bits) + 31) / 32 * 4;
}

void WriteRow(const QRgb* from, int width, int bits, std::byte* to) {
    for (int x = 0; x < width; ++x) {
        const QRgb color = from[x];
        if (bits == 1) {
            if (qGray(color) >= 128) to[x / 8] |= static_cast<std::byte>(0x80 >> x % 8);
        } else {
            to[0] = static_cast<std::byte>(qBlue(color));
            to[1] = static_cast<std::byte>(qGreen(color));
            to[2] = static_cast<std::byte>(qRed(color));
            to += bits / 8;
        }
    }
}

HBITMAP MakeBitmap(int width, int height, double ratio, int bits) {
    if (width <= 0 || height <= 0 || width > longestSide || height > longestSide) return nullptr;
    if (int64_t(width) * height > mostPixels) return nullptr;
    QImage image(qRound(width * ratio), qRound(height * ratio), QImage::Format_RGB32);
    if (image.isNull()) return nullptr;
    image.fill(Qt::black);
    image.setDevicePixelRatio(ratio);
    return HandOut(new Bitmap(std::move(image), {width, height}, bits));
}

QPainter::CompositionMode ModeOf(DWORD operation) {
    return operation == SRCPAINT ? QPainter::RasterOp_SourceOrDestination : QPainter::CompositionMode_Source;
}

// Draws from where the pixels lie. A picture that draws on itself needs a copy, as does a foreign painter,
// which may keep what it gets.
QImage TakePart(const QImage& image, const QRect& part, bool mustCopy) {
    if (mustCopy || !image.rect().contains(part)) return image.copy(part);
    return {image.constScanLine(part.y()) + part.x() * image.depth() / 8, part.width(), part.height(),
            image.bytesPerLine(), image.format()};
}

// What lies in the area of a picture. The area shrinks to what there is.
QImage PixelsFor(const Dc& to, const Dc& from, QRect& area) {
    if (!from.IsPicture()) return {};
    const QPoint shift = from.area.origin + QPoint(from.state.origin.x, from.state.origin.y);
    const QImage& image = from.area.surface->Image();
    const double ratio = from.Ratio();
    const QSize units = (QSizeF(image.size()) / ratio).toSize();
    const QRect there = area.translated(shift) & QRect(QPoint(0, 0), units);
    area = there.translated(-shift);
    if (there.isEmpty()) return {};
    const QRect part = QRectF(QPointF(there.topLeft()) * ratio, QSizeF(there.size()) * ratio).toRect();
    QImage pixels = TakePart(image, part, !to.IsPicture() || to.area.surface == from.area.surface);
    pixels.setDevicePixelRatio(1);
    return pixels;
}

// Stretched into the area; a reversed area mirrors.
void PutImage(Dc& to, const RECT& area, QImage image, DWORD operation) {
    const QRect box = ToBox(area);
    const bool isReversed = box.width() < 0 || box.height() < 0;
    const QRect place = box.normalized();
    if (image.isNull() || place.isEmpty()) return;
    if (isReversed) image = image.mirrored(box.width() < 0, box.height() < 0);
    const QSize pixels = (QSizeF(place.size()) * to.Ratio()).toSize();
    const bool isSmooth = to.state.stretchMode == HALFTONE && image.size() != pixels;
    // The painter looks at four pixels only, too few where a picture shrinks.
    if (isSmooth && (pixels.width() < image.width() || pixels.height() < image.height())) {
        image = image.scaled(pixels.boundedTo(image.size()), Qt::IgnoreAspectRatio, Qt::SmoothTransformation);
    }
    QPainter* painter = to.Begin(ModeOf(operation));
    if (!painter) return;
    painter->setRenderHint(QPainter::SmoothPixmapTransform, isSmooth);
    if (image.size() == place.size()) {
        painter->drawImage(place.topLeft(), image);
    } else {
        painter->drawImage(place, image);
    }
    painter->setRenderHint(QPainter::SmoothPixmapTransform, false);
}

} // namespace

QSize PixelsOf(HDC dc, const RECT& area) {
    return (QSizeF(ToBox(area).size()) * dc->Ratio()).toSize();
}

void DrawPicture(HDC dc, const RECT& area, const QImage& picture) {
    QPainter* painter = area.IsEmpty() ? nullptr : dc->Begin();
    if (!painter) return;
    painter->setRenderHint(QPainter::SmoothPixmapTransform);
    painter->drawImage(ToBox(area), picture);
    painter->setRenderHint(QPainter::SmoothPixmapTransform, false);
}

void DrawChecker(HDC dc, const RECT& area, COLORREF color) {
    QPainter* painter = area.IsEmpty() ? nullptr : dc->Begin();
    if (!painter) return;
    QImage pattern(2, 2, QImage::Format_ARGB32_Premultiplied);
    pattern.fill(Qt::transparent);
    for (const int each : {0, 1}) pattern.setPixelColor(each, each, ToQColor(color));
    QBrush brush(pattern);
    const QPoint origin = painter->brushOrigin();
    brush.setTransform(QTransform::fromTranslate(area.left - origin.x(), area.top - origin.y()));
    painter->fillRect(ToBox(area), brush);
}

HBITMAP CreateCompatibleBitmap(HDC like, int width, int height) {
    return MakeBitmap(width, height, like ? like->Ratio() : 1, 32);
}

HBITMAP CreateDIBSection(int width, int height, int bits) {
    return MakeBitmap(width, height, 1, bits);
}

std::vector<std::byte> GetDIBits(HBITMAP bitmap, int bits) {
    if (!bitmap) return {};
    const SIZE size = bitmap->size;
    QImage image = bitmap->surface->Image();
    if (image.width() != size.cx || image.height() != size.cy) image = image.scaled(size.cx, size.cy);
    const size_t rowBytes = RowBytes(size.cx, bits);
    std::vector<std::byte> rows(rowBytes * static_cast<size_t>(size.cy));
    for (int y = 0; y < size.cy; ++y) {
        WriteRow(reinterpret_cast<const QRgb*>(image.constScanLine(y)), size.cx, bits,
                 rows.data() + rowBytes * static_cast<size_t>(size.cy - 1 - y));
    }
    return rows;
}

void BitBlt(HDC to, int x, int y, int width, int height, HDC from, int fromX, int fromY, DWORD operation) {
    const QRect wanted = ToBox(fromX, fromY, Near(fromX) + Near(width), Near(fromY) + Near(height));
    QRect there = wanted;
    const QImage pixels = PixelsFor(*to, *from, there);
    const QRect place = there.translated(Near(x) - wanted.x(), Near(y) - wanted.y());
    PutImage(*to, {place.x(), place.y(), place.x() + place.width(), place.y() + place.height()}, pixels,
             operation);
}

void StretchBlt(HDC to, const RECT& area, HDC from, const RECT& fromArea, DWORD operation) {
    QRect there = ToBox(fromArea);
    PutImage(*to, area, PixelsFor(*to, *from, there), operation);
}

} // namespace plat
