#include "svg/shapes/svg_shape.h"

#include "svg/geometry/svg_path_dasher.h"
#include "svg/shapes/svg_composite.h"
#include "svg/tree/svg_gdi_path_sink.h"

void SvgShape::ReadAttributes(SvgRenderer& renderer) {
    if (!look_) look_ = std::make_unique<Look>(); // it keeps its place, since a painter may be looking at it
    *look_ = {SvgPaintStyle(*this), SvgPath(GetTotalTransform())};
    Build(renderer, *look_);
    if (look_->drawn == SvgBox()) SetBoundsWithStroke(*look_, look_->outline.GetBounds());
}

// Also a shape without a stroke is widened.
void SvgShape::SetBoundsWithStroke(Look& look, const SvgBox& box) {
    look.bounds = box.GrownBy(look.style.strokeWidth / 2);
    look.drawn = box.GrownBy(look.style.Reach());
}

void SvgShape::Draw(SvgRenderer& renderer, plat::HDC dc) {
    const plat::RECT drawn = svg::PixelsOf(look_->drawn.MovedBy(GetTotalTransform().translation));
    if (svg::IntersectRects(drawn, VisibleRect(dc)).IsEmpty()) return;

    std::optional<plat::DcScope> clipped;
    if (auto* clip = Referenced<SvgClipPath>(renderer, Code::ClipPath, false)) {
        clipped.emplace(dc);
        clip->Narrow(renderer, *this, dc);
    }
    SvgEffects effects;
    if (TakesServers()) {
        effects.fill = Referenced<SvgPaintServer>(renderer, Code::Fill);
        if (Style().hasPen) effects.stroke = Referenced<SvgPaintServer>(renderer, Code::Stroke);
    }
    // The content of masks and patterns is not masked itself.
    const SvgElement* parent = Of(parentNode());
    if (!renderer.pass.isGrey && !(parent && parent->Kind() == SvgElementKind::Pattern))
        effects.mask = Referenced<SvgMask>(renderer, Code::Mask);
    PaintShape(renderer, dc, *this, effects, drawn);
}

void SvgShape::DrawFill(SvgRenderer& renderer, plat::HDC dc, const Paint* paint) const {
    const Paint& fill = paint ? *paint : Style().fill;
    plat::SelectObject(dc, renderer.resources.GetBrush(fill.color, fill.pattern));
    plat::SetPolyFillMode(dc, Style().isEvenOdd ? plat::ALTERNATE : plat::WINDING);
    TracePath(dc, look_->outline, Offset());
    plat::FillPath(dc);
}

void SvgShape::DrawStroke(SvgRenderer& renderer, plat::HDC dc, const Paint* paint) const {
    const SvgPaintStyle& style = Style();
    const SvgColor color = (paint ? *paint : style.stroke).color;
    // On whole pixels a wide line would show each step of a curve as a tooth.
    const int width = style.penWidth, parts = width > 1 ? 16 : 1;
    const bool hasCaps = !(style.penStyle & plat::PS_ENDCAP_FLAT);
    const auto dashed = SvgPathDasher::Run(look_->outline, style.dashes, style.dashOffset,
                                           {hasCaps && width > 1 ? 0.1 : 1, hasCaps});
    const int toMiddle = width % 2 * (parts / 2);
    const plat::POINT offset = Offset();
    const plat::SelectScope pen(dc, renderer.resources.GetPen(width * parts, color, style.penStyle));
    plat::SetWorldTransform(dc, {.m11 = 1.0 / parts, .m22 = 1.0 / parts});
    TracePath(dc, dashed ? *dashed : look_->outline,
              {offset.x * parts + toMiddle, offset.y * parts + toMiddle}, parts);
    plat::StrokePath(dc);
}

// An empty outline leaves a box that is no larger than its line.
std::optional<SvgBox> SvgShape::GetDrawnBox(SvgRenderer&) {
    const SvgBox box = Bounds();
    return std::max(box.width, box.height) > Style().strokeWidth ? std::optional(box) : std::nullopt;
}

std::optional<SvgArea> SvgShape::GetArea() const {
    return SvgArea(look_->outline, Offset(), Style().isEvenOdd);
}

bool SvgShape::Covers(SvgPoint p) const {
    return GetStyleValue(Code::Fill) != "none" && GetArea()->Contains(p);
}

void SvgShape::HitTest(SvgRenderer& renderer, SvgPoint p, SvgElement*& result) {
    if (!look_->drawn.Contains(p - GetTotalTransform().translation) || Style().HasOpacity() || !Covers(p))
        return;
    auto* clip = Referenced<SvgClipPath>(renderer, Code::ClipPath, false);
    if (!clip || clip->Contains(renderer, *this, p)) result = this;
}
