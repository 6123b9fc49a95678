#include "svg/shapes/svg_use.h"

SvgElement* SvgUse::Target(const SvgRenderer& renderer) const {
    const std::string href = Href();
    return renderer.FindReferencedElement(std::string_view(href).substr(href.find('#') + 1));
}

// To the nearest pixel, and from the middle between two up and left.
plat::POINT SvgUse::Shift() const {
    const SvgPoint place = Place() - SvgPoint{0.5, 0.5};
    return {svg::Truncate(std::ceil(place.x)), svg::Truncate(std::ceil(place.y))};
}

void SvgUse::Draw(SvgRenderer& renderer, plat::HDC dc) {
    SvgElement* target = Target(renderer);
    if (!target || std::ranges::count(renderer.pass.open, target)) return;
    const DrawnThrough through(*target, *this);
    if (!through) return;
    const plat::DcScope moved(dc);
    const plat::POINT origin = plat::GetViewportOrg(dc), shift = Shift();
    plat::SetViewportOrg(dc, {origin.x + shift.x, origin.y + shift.y});
    target->Render(renderer, dc);
}

std::optional<SvgBox> SvgUse::GetDrawnBox(SvgRenderer& renderer) {
    const SvgRenderer::Visit visit(renderer, *this);
    SvgElement* target = visit ? Target(renderer) : nullptr;
    if (!target) return {};
    const DrawnThrough through(*target, *this);
    if (!through || !target->Update(renderer)) return {};
    const auto box = target->GetDrawnBox(renderer);
    return box ? std::optional(box->MovedBy(Place())) : std::nullopt;
}

void SvgUse::HitTest(SvgRenderer& renderer, SvgPoint p, SvgElement*& result) {
    if (!svg::IsZero(GetGroupOpacity() * GetOpacity(Code::FillOpacity) - 1)) return;
    if (GetStyleValue(Code::Fill) != "none" && GetBounds(renderer)->Contains(p)) result = Target(renderer);
}
