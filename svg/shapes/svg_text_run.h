#pragma once

#include "svg/shapes/svg_paint_style.h"

// How a text or tspan element sets its runs.
struct SvgTextStyle {
    explicit SvgTextStyle(const SvgElement& element);

    SvgPaintStyle paint;
    SvgMatrix transform, fromPlace; // as the element's rigid ones
    SvgFontDescription font;        // neither scaled nor turned
    double fontWidth = 0;           // of the mean character in pixels; 0: the face's own
    bool hasOverline = false;
    bool isStroked = false;
};

// A piece of text that begins at one place. It is drawn with a font where a font can look like it, else as
// the outlines of its glyphs.
class SvgTextRun {
public:
    // All places count before the transform. A run can be drawn when it has been placed: how far its line is
    // moved to be aligned is known at the line's end.
    SvgTextRun(std::shared_ptr<const SvgTextStyle> style, std::string text, SvgPoint left, double degrees);
    void Place(double shift);

    double Left() const { return start_.x; } // before it is placed
    double Width() const { return frame_.width; }
    double Anchor() const; // the share of the text that lies before the place that it was given

    const SvgPath& Box() const { return box_; }
    double Reach() const;                             // how far beyond the box it can paint
    SvgPath Outline(const plat::RECT& visible) const; // of the letters that reach into it
    bool IsStroked() const { return style_->isStroked; }

    void DrawFill(SvgRenderer& renderer, plat::HDC dc, plat::POINT offset,
                  const SvgPaintStyle::Paint* paint) const;
    void DrawStroke(SvgRenderer& renderer, plat::HDC dc, plat::POINT offset,
                    const SvgPaintStyle::Paint* paint) const;

private:
    SvgBox FrameOfFont() const;
    SvgBox FrameOfOutlines() const;
    SvgPoint Turned(SvgPoint fromStart) const { return start_ + turn_.TransformPoint(fromStart); }

    std::shared_ptr<const SvgTextStyle> style_;
    std::string text_;
    SvgPoint start_;
    SvgMatrix turn_;
    SvgBox frame_;                           // from the start
    std::optional<SvgFontDescription> font_; // none: outlines
    SvgPath box_;
};
