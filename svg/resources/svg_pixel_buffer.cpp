#include "svg/resources/svg_pixel_buffer.h"

#include "platform/ui/drawing/pixels.h"

#include <algorithm>

SvgPixelBuffer::SvgPixelBuffer(const plat::RECT& area)
    : area_(area),
      dc_(nullptr, plat::OwnedBitmap(plat::CreateDIBSection(area.Width(), area.Height(), 32))),
      pixels_(plat::PixelsOf(dc_.Bitmap())) {
    if (pixels_.empty()) throw std::bad_alloc();
    plat::SetViewportOrg(dc_, {-area.left, -area.top});
}

SvgPixelBuffer::SvgPixelBuffer(const plat::RECT& area, SvgColor color) : SvgPixelBuffer(area) {
    if (color.rgb != SvgColor::black) std::ranges::fill(pixels_, opaque | color.rgb);
}

SvgPixelBuffer SvgPixelBuffer::CaptureFromDC(plat::HDC dc, const plat::RECT& area) {
    SvgPixelBuffer copy(area);
    plat::BitBlt(copy.dc_, area.left, area.top, area.Width(), area.Height(), dc, area.left, area.top,
                 plat::SRCCOPY);
    return copy;
}

std::span<uint32_t> SvgPixelBuffer::Row(int y) const {
    const size_t width = static_cast<size_t>(area_.Width());
    return pixels_.subspan(static_cast<size_t>(y - area_.top) * width, width);
}

void SvgPixelBuffer::CopyTo(plat::HDC dc) const {
    plat::BitBlt(dc, area_.left, area_.top, area_.Width(), area_.Height(), dc_, area_.left, area_.top,
                 plat::SRCCOPY);
}
