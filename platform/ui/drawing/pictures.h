// Decoding pictures that come from outside.
#pragma once

#include "platform/ui/drawing/gdi.h"

#include <QImage>
#include <cstddef>
#include <span>

namespace plat {

enum class PictureFormat { Unknown, Png, Tiff, Other };

// A null picture when it cannot be read or is too large. Transparent places stay transparent.
QImage LoadPicture(std::span<const std::byte> bytes, PictureFormat* format = nullptr);

// Stretched smoothly, over what is there.
void DrawPicture(HDC dc, const RECT& area, const QImage& picture);
QSize PixelsOf(HDC dc, const RECT& area); // that the area has on the context's picture

} // namespace plat
