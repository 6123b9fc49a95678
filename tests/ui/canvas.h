// A small picture to draw on, whose pixels a test compares with letters.
#pragma once

#include "platform/ui/drawing/gdi.h"
#include "platform/ui/drawing/text.h"
#include "platform/ui/services/system.h"
#include "platform/ui/window/surface.h"

#include <gtest/gtest.h>
#include <map>
#include <sstream>

class Canvas {
public:
    Canvas(int width, int height, QPoint origin = {})
        : surface_(std::make_shared<plat::Surface>(QImage(width, height, QImage::Format_RGB32))),
          dc(plat::OpenWindowDc({surface_, origin, QRect(0, 0, width, height)})) {
        surface_->Image().fill(Qt::white);
        plat::SetBkMode(dc, plat::TRANSPARENT);
    }
    ~Canvas() { plat::DeleteDC(dc); }
    Canvas(const Canvas&) = delete;
    Canvas& operator=(const Canvas&) = delete;

    const QImage& Picture() const { return surface_->Image(); }
    QImage& Picture() { return surface_->Image(); }

    // One letter for each pixel, one line for each row. White is ".", other colours must be named.
    std::string Letters(const std::map<plat::COLORREF, char>& names = {{0, '#'}}) const {
        std::string text;
        for (int y = 0; y < Picture().height(); ++y) {
            for (int x = 0; x < Picture().width(); ++x) {
                const QRgb pixel = Picture().pixel(x, y);
                const auto name = names.find(plat::RGB(qRed(pixel), qGreen(pixel), qBlue(pixel)));
                text += name != names.end() ? name->second : (pixel & 0xFFFFFF) == 0xFFFFFF ? '.' : '?';
            }
            text += '\n';
        }
        return text;
    }

    // The box around everything that is not white.
    QRect Drawn() const {
        QRect box;
        for (int y = 0; y < Picture().height(); ++y) {
            for (int x = 0; x < Picture().width(); ++x) {
                if ((Picture().pixel(x, y) & 0xFFFFFF) != 0xFFFFFF) box |= QRect(x, y, 1, 1);
            }
        }
        return box;
    }

private:
    std::shared_ptr<plat::Surface> surface_;

public:
    const plat::HDC dc;
};

// Selects a new font as long as it lives.
class FontInUse {
public:
    FontInUse(plat::HDC dc, const plat::LOGFONT& font) : dc_(dc), font_(plat::CreateFontIndirect(font)) {
        old_ = plat::SelectObject(dc, font_);
    }
    ~FontInUse() {
        plat::SelectObject(dc_, old_);
        plat::DeleteObject(font_);
    }
    FontInUse(const FontInUse&) = delete;
    FontInUse& operator=(const FontInUse&) = delete;

private:
    plat::HDC dc_;
    plat::HFONT font_, old_;
};
