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
    const plat::POINT origin = plat::GetViewportOrg(dc), shift = svg::Truncate(PointAt(Code::X, Code::Y));
    plat::SetViewportOrg(dc, {origin.x + shift.x, origin.y + shift.y});
    target->Render(renderer, dc);
}

std::optional<SvgBox> SvgUse::GetBounds(SvgRenderer& renderer) {
    SvgElement* target = Target(renderer);
    if (!target) return SvgBox();
    const DrawnThrough through(*target, *this);
    if (!through || !target->Update(renderer)) return SvgBox();
    const SvgPoint corner = target->GetTotalTransform().translation;
    return target->GetBounds(renderer)
        .value_or(SvgBox{corner.x, corner.y})
        .MovedBy(PointAt(Code::X, Code::Y));
}

void SvgUse::HitTest(SvgRenderer& renderer, SvgPoint p, SvgElement*& result) {
    if (!svg::IsZero(GetGroupOpacity() * GetOpacity(Code::FillOpacity) - 1)) return;
    if (GetStyleValue(Code::Fill) != "none" && GetBounds(renderer)->Contains(p)) result = Target(renderer);
}
