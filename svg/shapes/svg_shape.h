#pragma once

#include "svg/shapes/svg_paint_style.h"

class SvgClipPath;

// An element that paints. A plain one goes straight to the target; svg_composite.h does the others.
class SvgShape : public SvgElement {
public:
    using Paint = SvgPaintStyle::Paint;

    void HitTest(SvgRenderer& renderer, SvgPoint p, SvgElement*& result) override;
    std::optional<SvgBox> GetBounds(SvgRenderer&) override { return Bounds(); }
    std::optional<SvgBox> GetDrawnBox(SvgRenderer&) override;
    std::optional<SvgArea> GetArea() const override;

    const SvgPaintStyle& Style() const { return look_->style; }
    SvgBox Bounds() const { return look_->bounds.MovedBy(GetTotalTransform().translation); }

    // Both paint opaquely, with the colour of `paint`; without one, with the shape's own.
    virtual void DrawFill(SvgRenderer& renderer, plat::HDC dc, const Paint* paint) const;
    virtual void DrawStroke(SvgRenderer& renderer, plat::HDC dc, const Paint* paint) const;

protected:
    // In pixels, without the translation.
    struct Look {
        SvgPaintStyle style;
        SvgPath outline;
        SvgBox bounds; // as scripts are told
        SvgBox drawn;  // all that can get paint
    };

    // Fills the outline; may change the style, and give other bounds than the outline's.
    virtual void Build(SvgRenderer& renderer, Look& look) = 0;
    virtual bool TakesServers() const { return true; }
    virtual bool Covers(SvgPoint p) const;

    void ReadAttributes(SvgRenderer& renderer) override;
    void Draw(SvgRenderer& renderer, plat::HDC dc) override;

    plat::POINT Offset() const { return svg::Round(GetTotalTransform().translation); }
    static void SetBoundsWithStroke(Look& look, const SvgBox& box);

private:
    std::unique_ptr<Look> look_;
};
