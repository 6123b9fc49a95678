#include "svg/tree/svg_containers.h"

#include "svg/tree/svg_gdi_path_sink.h"

using enum SvgDirection;

void SvgContainer::Draw(SvgRenderer& renderer, plat::HDC dc) {
    std::optional<plat::DcScope> clipped;
    if (auto* clip = Referenced<SvgClipPath>(renderer, Code::ClipPath, false)) {
        clipped.emplace(dc);
        clip->Narrow(renderer, *this, dc);
    }
    ForEachChild(renderer, [&](SvgElement& child) { child.Render(renderer, dc); });
}

void SvgContainer::HitTest(SvgRenderer& renderer, SvgPoint p, SvgElement*& result) {
    auto* clip = Referenced<SvgClipPath>(renderer, Code::ClipPath, false);
    if (clip && !clip->Contains(renderer, *this, p)) return;
    ForEachChild(renderer, [&](SvgElement& child) { child.HitTest(renderer, p, result); });
}

std::optional<SvgBox> SvgContainer::GetDrawnBox(SvgRenderer& renderer) {
    std::optional<SvgBox> all;
    ForEachChild(renderer, [&](SvgElement& child) {
        if (const auto box = child.GetDrawnBox(renderer)) all = all ? all->UnitedWith(*box) : *box;
    });
    return all;
}

void SvgSvg::ReadAttributes(SvgRenderer&) {
    const auto side = [this](Code code) {
        const std::string text = Attribute(code);
        SvgLength length = SvgLength::Parse(text.empty() ? "600px" : text);
        if (length.unit == SvgLength::Unit::Percent) length.unit = SvgLength::Unit::Unknown; // of nothing
        return length;
    };
    width_ = side(Code::Width);
    height_ = side(Code::Height);
    const SvgPoint size{Units().ToPixels(width_, Horizontal), Units().ToPixels(height_, Vertical)};
    scale_ = Units().ScaleOfViewBox(Attribute(Code::ViewBox), size);
}

SvgUnits SvgSvg::UnitsOfChildren(const SvgRenderer& renderer) const {
    const SvgUnits outer{.resolution = renderer.Resolution()};
    return {.resolution = outer.resolution,
            .viewScale = scale_,
            .whole = {outer.ToPixels(width_, Horizontal), outer.ToPixels(height_, Vertical)}};
}

std::vector<SvgArea> SvgClipPath::Areas(SvgRenderer& renderer) {
    std::vector<SvgArea> areas;
    ForEachChild(renderer, [&](SvgElement& child) {
        if (auto area = child.GetArea()) areas.push_back(std::move(*area));
    });
    return areas;
}

void SvgClipPath::Narrow(SvgRenderer& renderer, const SvgElement& user, plat::HDC dc) {
    PlaceFor(user, Code::ClipPath, renderer);
    const plat::RECT visible = VisibleRect(dc);
    const plat::POINT origin = plat::GetViewportOrg(dc);
    auto& kept = renderer.pass.clips[this];
    if (kept.version != Version() || kept.visible != visible || kept.origin != origin) {
        std::vector<SvgArea> areas = Areas(renderer);
        kept = {Version(), visible, origin, {}};
        if (!areas.empty()) kept.region = RegionOf(std::move(areas), visible, origin);
    }
    if (kept.region) NarrowClip(dc, kept.region);
}

bool SvgClipPath::Contains(SvgRenderer& renderer, const SvgElement& user, SvgPoint p) {
    PlaceFor(user, Code::ClipPath, renderer);
    const std::vector<SvgArea> areas = Areas(renderer);
    return areas.empty() || std::ranges::any_of(areas, [p](const SvgArea& area) { return area.Contains(p); });
}

// Only a mask that begins right of or below the corner is cut.
void SvgMask::ClipBounds(plat::HDC dc) const {
    constexpr double endless = 1e5;
    const auto given = [this](Code code, SvgDirection direction) {
        return Attribute(code).empty() ? endless : Pixels(code, direction);
    };
    SvgPoint corner = PointAt(Code::X, Code::Y);
    if (corner.x <= 0 && corner.y <= 0) return;
    const SvgPoint end = corner + SvgPoint{given(Code::Width, Horizontal), given(Code::Height, Vertical)};
    const SvgMatrix& transform = GetTotalTransform();
    if (transform.IsIdentity()) corner = svg::PointOf(svg::Truncate(corner)); // with the pixel that it cuts
    SvgPath box(transform);
    box.AddRectangle({corner.x, corner.y, end.x - corner.x, end.y - corner.y});
    const SvgArea area(box, svg::Round(transform.translation), false);
    NarrowClip(dc, RegionOf({area}, VisibleRect(dc), plat::GetViewportOrg(dc)));
}

void SvgMask::RenderContent(SvgRenderer& renderer, const SvgElement& user, plat::HDC dc) {
    const SvgRenderer::Visit visit(renderer, *this);
    if (!visit) return;
    PlaceFor(user, Code::Mask, renderer);
    ClipBounds(dc);
    renderer.pass.isGrey = true;
    ForEachChild(renderer, [&](SvgElement& child) {
        if (!dynamic_cast<SvgContainer*>(&child)) child.Render(renderer, dc);
    });
    renderer.pass.isGrey = false;
}
