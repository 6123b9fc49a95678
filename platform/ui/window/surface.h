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

    // The one painter of this picture. Whoever uses it names itself with a number from NewUser. True in
    // isNew: somebody else had it since, so that pen, brush, clip and transform must be set again.
    QPainter& PainterFor(uint64_t user, bool& isNew);
    static uint64_t NewUser();

    // Copy parts of it with QImage::copy: a shared copy would follow the drawing.
    const QImage& Image() const { return image_; }
    QImage& Image() { return image_; }

    // The old content stays at the upper left corner.
    void Resize(int width, int height);

    // Drawing contexts tell where they drew, at the latest when they are deleted.
    void Changed(const QRect& area) {
        if (onChanged) onChanged(area);
    }
    std::function<void(const QRect&)> onChanged;

private:
    QImage image_;
    std::unique_ptr<QPainter> painter_;
    uint64_t user_ = 0;
};

// What a drawing context of a window draws on. Without a surface it only measures.
struct DrawArea {
    std::shared_ptr<Surface> surface;
    QPoint origin; // of the context's 0, 0
    QRegion clip;  // in pixels of the surface
};

enum class DrawPart { Client, Whole };

// Client: without visible children and higher siblings. Whole: with the frame, over the children.
DrawArea AreaOfWindow(HWND window, DrawPart part);

} // namespace plat
