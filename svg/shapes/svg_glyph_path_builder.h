#pragma once

#include "svg/shapes/svg_text_run.h"

#include <functional>

// The outlines of a text, in pixels from the start of its baseline. They are taken from a large font.
class SvgGlyphPathBuilder {
public:
    using Placing = std::function<SvgPoint(SvgPoint)>;

    SvgGlyphPathBuilder(const SvgTextStyle& style, std::string_view text);

    double Width() const { return places_.back(); }
    double Ascent() const { return metrics_.ascent * scale_.y; }
    double Depth() const { return (metrics_.underlineSize - metrics_.underlinePosition) * scale_.y; }
    // Only with the letters that show; the function gets where each begins and ends.
    void BuildRun(SvgPath& path, const Placing& place,
                  const std::function<bool(SvgPoint from, SvgPoint to)>& shows) const;

private:
    void AddGlyph(SvgPath& path, char16_t character, double x, const Placing& place) const;
    void AddDecoration(SvgPath& path, int height, int thickness, const Placing& place) const;

    const SvgTextStyle& style_;
    plat::Text text_;
    plat::OwnedDc dc_;
    plat::TEXTMETRIC metrics_;
    SvgPoint scale_;
    std::vector<double> places_{0}; // of each character, and of the end
};
