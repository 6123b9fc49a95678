#pragma once

#include "svg/shapes/svg_shape.h"
#include "svg/shapes/svg_text_run.h"

// Sets its own texts and those of its "tspan" children, one run behind the other.
class SvgTextElement : public SvgShape {
public:
    std::optional<SvgArea> GetArea() const override;
    void DrawFill(SvgRenderer& renderer, plat::HDC dc, const Paint* paint) const override;
    void DrawStroke(SvgRenderer& renderer, plat::HDC dc, const Paint* paint) const override;

private:
    void Build(SvgRenderer& renderer, Look& look) override;
    plat::POINT ClipOffset() const override { return {}; }
    bool Covers(SvgPoint p) const override { return Bounds().Contains(p); }

    void LayoutRuns(SvgRenderer& renderer);
    void LayoutSpan(const SvgElement& span, SvgPoint& pen);

    std::vector<SvgTextRun> runs_;
};
