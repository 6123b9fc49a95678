#include "svg/resources/svg_resources.h"

#include "svg/resources/svg_pixel_buffer.h"

namespace {

template <class Key, class Value, class Make>
const Value& FindOrMake(std::deque<std::pair<Key, Value>>& cache, const std::type_identity_t<Key>& key,
                        Make make) {
    constexpr size_t kept = 5;
    for (const auto& [known, value] : cache)
        if (known == key) return value;
    if (cache.size() == kept) cache.pop_front();
    return cache.emplace_back(key, make()).second;
}

plat::OwnedBrush CreatePatternBrush(SvgColor color, uint16_t pattern) {
    SvgPixelBuffer tile({0, 0, 8, 8}, color);
    for (int y = 0; y < 8; ++y)
        for (int x = 0; x < 8; ++x)
            if (pattern >> (y % 4 * 4 + x % 4) & 1) tile.Row(y)[x] = SvgPixelBuffer::opaque;
    return plat::OwnedBrush(plat::CreatePatternBrush(tile.Bitmap()));
}

} // namespace

plat::HPEN SvgResources::GetPen(int width, SvgColor color, plat::UINT style) {
    return FindOrMake(pens_, {width, color.rgb, style},
                      [&] { return plat::OwnedPen(plat::ExtCreatePen(style, width, color.ToColorRef())); });
}

plat::HBRUSH SvgResources::GetBrush(SvgColor color, uint16_t pattern) {
    return FindOrMake(brushes_, {color.rgb, pattern}, [&] {
        return pattern ? CreatePatternBrush(color, pattern) : plat::SolidBrush(color.ToColorRef());
    });
}

const SvgFont& SvgResources::GetFont(const SvgFontDescription& description) {
    return FindOrMake(fonts_, description, [&] { return SvgFont(description); });
}
