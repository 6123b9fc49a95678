// Decoding pictures that come from outside.
#pragma once

#include <QImage>
#include <cstddef>
#include <span>

namespace plat {

enum class PictureFormat { Unknown, Png, Tiff, Other };

// A null picture when it cannot be read or is too large. Transparent places keep the colour that they store.
QImage LoadPicture(std::span<const std::byte> bytes, PictureFormat* format = nullptr);

} // namespace plat
