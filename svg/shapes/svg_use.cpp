#include "svg/shapes/svg_use.h"

SvgElement* SvgUse::Target(const SvgRenderer& renderer) const {
    const std::string href = Href();
    return renderer.FindReferencedElement(std::string_view(href).substr(href.find('#') + 1));
}

void SvgUse::Draw(SvgRenderer& renderer, plat::HDC dc) {
    SvgElement* target = Target(renderer);
    if (!target || std::ranges::count(renderer.pass.open, target)) return;
    const DrawnThrough through(*target, *this);
    if (!through) return;
    const plat::DcScope moved(dc);
    // To the nearest pixel, and from the middle between two up and left.
    const SvgPoint shift = Shift() - SvgPoint{0.5, 0.5};
    const plat::POINT origin = plat::GetViewportOrg(dc);
    plat::SetViewportOrg(
        dc, {origin.x + svg::Truncate(std::ceil(shift.x)), origin.y + svg::Truncate(std::ceil(shift.y))});
    target->Render(renderer, dc);
}

std::optional<SvgBox> SvgUse::GetDrawnBox(SvgRenderer& renderer) {
    const SvgRenderer::Visit visit(renderer, *this);
    SvgElement* target = visit ? Target(renderer) : nullptr;
    if (!target) return {};
    const DrawnThrough through(*target, *this);
    if (!through || !target->Update(renderer)) return {};
    const auto box = target->GetDrawnBox(renderer);
    return box ? std::optional(box->MovedBy(Shift())) : std::nullopt;
}

void SvgUse::HitTest(SvgRenderer& renderer, SvgPoint p, SvgElement*& result) {
    if (!svg::IsZero(GetGroupOpacity() * GetOpacity(Code::FillOpacity) - 1)) return;
    if (GetStyleValue(Code::Fill) != "none" && GetBounds(renderer)->Contains(p)) result = Target(renderer);
}
