#include "platform/ui/drawing/imagelist.h"
#include "platform/ui/drawing/drawing_objects.h"
#include "platform/ui/drawing/pictures.h"
#include "platform/ui/window/message.h"
#include "platform/ui/window/qt_text.h"

#include <QApplication>
#include <QIcon>
#include <QMimeDatabase>
#include <QStyle>
#include <algorithm>

namespace plat {

struct ImageList {
    SIZE cell;
    bool hasMask;
    std::vector<QImage> cells;
};

struct Icon {
    QImage picture;
};

namespace {

QImage WithMask(const QImage& picture, COLORREF mask) {
    QImage result = picture.convertToFormat(QImage::Format_ARGB32);
    const QRgb transparent = ToQColor(mask).rgb();
    for (int y = 0; y < result.height(); ++y) {
        QRgb* row = reinterpret_cast<QRgb*>(result.scanLine(y));
        std::replace(row, row + result.width(), transparent, QRgb(0));
    }
    return result;
}

// A mask knows no half tones: edges that were mixed with its colour would show as a fringe.
QImage Opaque(QImage cell, COLORREF background) {
    const QRgb fill = ToQColor(background).rgb();
    for (int y = 0; y < cell.height(); ++y) {
        QRgb* row = reinterpret_cast<QRgb*>(cell.scanLine(y));
        for (QRgb& pixel : std::span(row, static_cast<size_t>(cell.width())))
            pixel = qAlpha(pixel) < 128 ? fill : pixel | 0xFF000000;
    }
    return cell;
}

const QImage* CellOf(HIMAGELIST list, int cell) {
    const bool isThere = list && cell >= 0 && static_cast<size_t>(cell) < list->cells.size();
    return isThere ? &list->cells[static_cast<size_t>(cell)] : nullptr;
}

} // namespace

HIMAGELIST CreateImageList(int width, int height, bool hasMask) {
    constexpr int longestSide = 0x7FFF;
    constexpr int64_t mostPixels = 1 << 24;
    if (width > longestSide || height > longestSide || int64_t(width) * height > mostPixels) return nullptr;
    return width > 0 && height > 0 ? new ImageList{{width, height}, hasMask, {}} : nullptr;
}

void AddPicture(HIMAGELIST list, const QImage& picture, COLORREF mask) {
    const QImage whole = picture.convertToFormat(QImage::Format_ARGB32);
    const auto [width, height] = list->cell;
    for (int y = 0; y < whole.height(); y += height) {
        for (int x = 0; x < whole.width(); x += width) {
            const QImage cell = Opaque(whole.copy(x, y, width, height), mask);
            list->cells.push_back(list->hasMask ? WithMask(cell, mask) : cell);
        }
    }
}

void AddIcon(HIMAGELIST list, HICON icon, COLORREF mask) {
    const int side = std::min(list->cell.cx, list->cell.cy);
    if (!icon) return list->cells.push_back({});
    AddPicture(list, icon->picture.scaled(side, side, Qt::IgnoreAspectRatio, Qt::SmoothTransformation), mask);
}

SIZE GetCellSize(HIMAGELIST list) {
    return list ? list->cell : SIZE{};
}

HICON GetCellIcon(HIMAGELIST list, int cell) {
    const QImage* picture = CellOf(list, cell);
    return picture ? new Icon{*picture} : nullptr;
}

void DestroyImageList(HIMAGELIST list) {
    delete list;
}

void DrawIcon(HDC dc, const RECT& area, HICON icon) {
    if (icon) DrawPicture(dc, area, icon->picture);
}

void DestroyIcon(HICON icon) {
    delete icon;
}

HICON GetFileIcon(TextView pathOrExtension, bool large) {
    const QString name = ToQString(pathOrExtension);
    const int size = large ? 32 : 16;
    QImage picture;
    // Icons come as pixmaps, which only the thread of the windows may have.
    RunOnUiThread([&] {
        const QMimeType type = QMimeDatabase().mimeTypeForFile(name, QMimeDatabase::MatchExtension);
        const QIcon plain =
            QIcon::fromTheme(type.genericIconName(), qApp->style()->standardIcon(QStyle::SP_FileIcon));
        picture = QIcon::fromTheme(type.iconName(), plain).pixmap(QSize(size, size), 1.0).toImage();
    });
    return picture.isNull() ? nullptr
                            : new Icon{picture.convertToFormat(QImage::Format_ARGB32_Premultiplied)};
}

} // namespace plat
