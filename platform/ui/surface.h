// A picture that windows or bitmaps draw on, and the part of it that belongs to one window.
#pragma once

#include "platform/base/types.h"

#include <QImage>
#include <QPainter>
#include <QRegion>
#include <functional>
#include <memory>

namespace plat {

class Surface {
public:
    explicit Surface(QImage image) : image_(std::move(image)) {}
    Surface(const Surface&) = delete;
    Surface& operator=(const Surface&) = delete;

    // The one painter of this picture. Whoever uses it names itself; true in isNew means that somebody else
    // had it since, so that pen, brush, clip and transform must be set again.
    QPainter& PainterFor(const void* user, bool& isNew);

    // For reading and for writing pixels directly. Drawing may go on afterwards.
    const QImage& Image() const { return image_; }
    QImage& Pixels();

    // The old content stays at the upper left corner.
    void Resize(int width, int height);

    // Drawing contexts tell where they drew, in pixels of the picture.
    void Changed(const QRect& area) {
        if (onChanged) onChanged(area);
    }
    std::function<void(const QRect&)> onChanged;

private:
    QImage image_;
    std::unique_ptr<QPainter> painter_;
    const void* user_ = nullptr;
};

// What a drawing context of a window draws on.
struct DrawArea {
    std::shared_ptr<Surface> surface;
    QPoint origin; // of the context's 0, 0
    QRegion clip;  // in pixels of the surface
};

enum class DrawPart { Client, Whole };

// Client: without visible children and higher siblings. Whole: with the frame, over the children.
DrawArea AreaOfWindow(HWND window, DrawPart part);

} // namespace plat
