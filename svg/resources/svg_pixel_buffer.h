#pragma once

#include "platform/ui/drawing/handles.h"
#include "svg/geometry/svg_color.h"

#include <span>

// A part of the target, off the screen: it is drawn on in the target's coordinates, and its pixels can be
// computed. Throws std::bad_alloc when it cannot be had.
class SvgPixelBuffer {
public:
    static constexpr uint32_t opaque = 0xFF000000; // set in every pixel

    SvgPixelBuffer(const plat::RECT& area, SvgColor color);
    static SvgPixelBuffer CaptureFromDC(plat::HDC dc, const plat::RECT& area);

    plat::HDC Dc() const { return dc_; }
    plat::HBITMAP Bitmap() const { return dc_.Bitmap(); }
    std::span<uint32_t> Pixels() const { return pixels_; }
    std::span<uint32_t> Row(int y) const; // y as in the target
    void CopyTo(plat::HDC dc) const;

private:
    explicit SvgPixelBuffer(const plat::RECT& area);

    plat::RECT area_;
    plat::MemoryDc dc_;
    std::span<uint32_t> pixels_;
};

// `share` of 255 parts of the way from one colour to the other.
inline uint32_t BlendPixels(uint32_t from, uint32_t to, uint32_t share) {
    const uint32_t weight = share + (share >> 7), rest = 256 - weight;
    const uint32_t outer = (from & 0xFF00FF) * rest + (to & 0xFF00FF) * weight;
    const uint32_t green = (from & 0x00FF00) * rest + (to & 0x00FF00) * weight;
    return SvgPixelBuffer::opaque | (outer >> 8 & 0xFF00FF) | (green >> 8 & 0x00FF00);
}
