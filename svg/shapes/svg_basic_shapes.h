// The shapes that are an outline and nothing else.
#pragma once

#include "svg/shapes/svg_shape.h"

class SvgRect : public SvgShape {
    void Build(SvgRenderer& renderer, Look& look) override;
};

// "ellipse" and "circle"
class SvgEllipse : public SvgShape {
public:
    void DrawFill(SvgRenderer& renderer, plat::HDC dc, const Paint* paint) const override;
    void DrawStroke(SvgRenderer& renderer, plat::HDC dc, const Paint* paint) const override;

private:
    // The layer's own ellipse is rounder than a polygon of whole pixels. False: it cannot stand in for this
    // one.
    bool DrawUpright(plat::HDC dc, plat::HPEN pen, plat::HBRUSH brush) const;
    void Build(SvgRenderer& renderer, Look& look) override;
};

class SvgPathElement : public SvgShape {
    void Build(SvgRenderer& renderer, Look& look) override;
};

class SvgPolygon : public SvgShape {
    void Build(SvgRenderer& renderer, Look& look) override;
};

// Lines are never hit, and scripts are not told their bounds.
class SvgPolyline : public SvgPolygon {
public:
    void HitTest(SvgRenderer&, SvgPoint, SvgElement*&) override {}
    std::optional<SvgBox> GetBounds(SvgRenderer&) override { return {}; }
};

class SvgLine : public SvgPolyline {
    void Build(SvgRenderer& renderer, Look& look) override;
};
