#pragma once

#include "svg/tree/svg_element.h"

// Draws another element once more, with what it inherits here.
class SvgUse : public SvgElement {
public:
    void HitTest(SvgRenderer& renderer, SvgPoint p, SvgElement*& result) override; // tells the target
    std::optional<SvgBox> GetBounds(SvgRenderer& renderer) override {
        return GetDrawnBox(renderer).value_or(SvgBox());
    }
    std::optional<SvgBox> GetDrawnBox(SvgRenderer& renderer) override;

private:
    void Draw(SvgRenderer& renderer, plat::HDC dc) override;
    SvgElement* Target(const SvgRenderer& renderer) const;
    plat::POINT Shift() const override;
    SvgPoint Place() const { return GetTotalTransform().TransformPoint(PointAt(Code::X, Code::Y)); }
};
