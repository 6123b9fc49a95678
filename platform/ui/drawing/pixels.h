// For those who compute pixels themselves.
#pragma once

#include "platform/base/types.h"

#include <optional>
#include <span>

namespace plat {

// The pixels of a DIB section as 0xFFRRGGBB, top row first. They follow all drawing, and may be written.
std::span<uint32_t> PixelsOf(HBITMAP section);

// The page in the context's coordinates; no value for what is no printer. A page cannot be read back.
std::optional<RECT> GetPrinterPage(HDC dc);

} // namespace plat
