#pragma once

#include "svg/shapes/svg_shape.h"
#include "svg/shapes/svg_text_run.h"

// Sets its own texts and those of the "tspan" elements in it, one run behind the other.
class SvgTextElement : public SvgShape {
public:
    std::optional<SvgArea> GetArea() const override;
    void DrawFill(SvgRenderer& renderer, plat::HDC dc, const Paint* paint) const override;
    void DrawStroke(SvgRenderer& renderer, plat::HDC dc, const Paint* paint) const override;

private:
    void Build(SvgRenderer& renderer, Look& look) override;
    bool Covers(SvgPoint p) const override { return Bounds().Contains(p); }

    struct Flow;
    struct Places;

    void LayoutRuns(SvgRenderer& renderer);
    void LayoutContent(SvgRenderer& renderer, SvgElement& element, Places places, Flow& flow);
    void LayoutSpan(SvgRenderer& renderer, SvgElement& span, Flow& flow);
    void AlignLine(Flow& flow);
    void MovePen(const Places& places, Flow& flow);
    void AddText(const std::shared_ptr<const SvgTextStyle>& style, std::string_view source, Places& places,
                 Flow& flow);

    std::vector<SvgTextRun> runs_;
};
