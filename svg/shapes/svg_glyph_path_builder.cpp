#include "svg/shapes/svg_glyph_path_builder.h"

#include "platform/base/text/codepage.h"

SvgGlyphPathBuilder::SvgGlyphPathBuilder(const SvgTextStyle& style, std::string_view text)
    : style_(style), text_(plat::FromNarrow(text)), dc_(plat::CreateCompatibleDC(nullptr)) {
    constexpr int largeSize = 1024;
    const SvgFont font(style.font);
    plat::SelectObject(dc_, plat::OwnedFont(plat::CreateFontIndirect(font.PlainFont(largeSize))));
    metrics_ = plat::GetTextMetrics(dc_);
    scale_.y = font.PixelSize() / largeSize;
    scale_.x = style.fontWidth >= 1 && metrics_.aveCharWidth > 0 ? style.fontWidth / metrics_.aveCharWidth
                                                                 : scale_.y;

    const double pixelsOfTenth = style.font.resolution / SvgFont::pointsPerInch / 10;
    std::erase_if(text_, [](char16_t c) { return c < u' '; });
    for (const char16_t& c : text_) {
        const double spacing = style.font.letterSpacing + (c == u' ' ? style.font.wordSpacing : 0);
        places_.push_back(Width() + plat::GetTextExtent(dc_, {&c, 1}).cx * scale_.x +
                          spacing * pixelsOfTenth);
    }
}

void SvgGlyphPathBuilder::BuildRun(SvgPath& path, const Placing& place,
                                   const std::function<bool(SvgPoint, SvgPoint)>& shows) const {
    if (style_.font.underline) AddDecoration(path, metrics_.underlinePosition, metrics_.underlineSize, place);
    if (style_.font.strikeOut) AddDecoration(path, metrics_.strikeOutPosition, metrics_.strikeOutSize, place);
    if (style_.hasOverline) AddDecoration(path, metrics_.ascent, metrics_.strikeOutSize, place);
    for (size_t i = 0; i < text_.size(); ++i)
        if (shows(place({places_[i], 0}), place({places_[i + 1], 0})))
            AddGlyph(path, text_[i], places_[i], place);
}

void SvgGlyphPathBuilder::AddDecoration(SvgPath& path, int height, int thickness,
                                        const Placing& place) const {
    const double top = -height * scale_.y, bottom = top + thickness * scale_.y;
    path.MoveTo(place({0, top}));
    for (const SvgPoint corner : {SvgPoint{Width(), top}, {Width(), bottom}, {0, bottom}})
        path.LineTo(place(corner));
    path.Close();
}

void SvgGlyphPathBuilder::AddGlyph(SvgPath& path, char16_t character, double x, const Placing& place) const {
    const auto at = [&](double glyphX, double glyphY) {
        return place({x + glyphX * scale_.x, glyphY * scale_.y});
    };
    bool isOpen = false;
    for (const plat::GlyphStep& step : plat::GetGlyphOutline(dc_, character)) {
        switch (step.kind) {
        case plat::GlyphStep::Move:
            if (std::exchange(isOpen, true)) path.Close();
            path.MoveTo(at(step.x, step.y));
            break;
        case plat::GlyphStep::Line: path.LineTo(at(step.x, step.y)); break;
        case plat::GlyphStep::Curve: path.QuadTo(at(step.controlX, step.controlY), at(step.x, step.y)); break;
        }
    }
    if (isOpen) path.Close();
}
