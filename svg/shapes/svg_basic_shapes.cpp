#include "svg/shapes/svg_basic_shapes.h"

#include "svg/geometry/svg_path_data.h"
#include "svg/geometry/svg_text_scan.h"

using svg::IsZero;

namespace {

void AddRoundedRectangle(SvgPath& path, const SvgBox& box, SvgPoint radii) {
    const double left = box.x, top = box.y, right = left + box.width, bottom = top + box.height;
    const auto side = [&](SvgPoint end, SvgPoint behindCorner) {
        path.LineTo(end);
        path.ArcTo(radii, behindCorner, 0, false, true);
    };
    path.MoveTo({left + radii.x, top});
    side({right - radii.x, top}, {right, top + radii.y});
    side({right, bottom - radii.y}, {right - radii.x, bottom});
    side({left + radii.x, bottom}, {left, bottom - radii.y});
    side({left, top + radii.y}, {left + radii.x, top});
    path.Close();
}

} // namespace

void SvgRect::Build(SvgRenderer&, Look& look) {
    const SvgPoint corner = PointAt(Code::X, Code::Y), size = PointAt(Code::Width, Code::Height);
    const SvgBox box{corner.x, corner.y, size.x, size.y};
    const auto isRound = [](double radius) { return radius > 0 && !IsZero(radius); };
    SvgPoint radii = PointAt(Code::Rx, Code::Ry);
    if (isRound(radii.x) != isRound(radii.y)) radii.x = radii.y = std::max(radii.x, radii.y);
    radii = {std::min(radii.x, size.x / 2), std::min(radii.y, size.y / 2)};
    if (isRound(radii.x) && isRound(radii.y)) {
        AddRoundedRectangle(look.outline, box, radii);
    } else if (IsZero(radii.x) && IsZero(radii.y)) {
        look.outline.AddRectangle(box);
    }
    if (GetTotalTransform().IsIdentity()) SetBoundsWithStroke(look, box);
}

void SvgEllipse::Build(SvgRenderer&, Look& look) {
    SvgPoint centre = PointAt(Code::Cx, Code::Cy), radii = PointAt(Code::Rx, Code::Ry);
    if (Kind() == SvgElementKind::Circle) {
        const Rigid rigid = GetRigidTransform();
        look.outline = SvgPath(rigid.transform);
        centre = rigid.fromPlace.TransformPoint(centre);
        radii = SvgPoint{1, 1} * Pixels(Code::R, SvgDirection::Other);
    }
    look.outline.AddEllipse(centre, radii);
    if (GetTotalTransform().IsIdentity())
        SetBoundsWithStroke(look, {centre.x - radii.x, centre.y - radii.y, 2 * radii.x, 2 * radii.y});
}

bool SvgEllipse::DrawUpright(plat::HDC dc, plat::HPEN pen, plat::HBRUSH brush) const {
    constexpr int largest = 4096;
    const SvgBox box = Bounds().GrownBy(-Style().strokeWidth / 2);
    const bool fits = std::min(box.width, box.height) >= 2 && std::max(box.width, box.height) <= largest;
    if (!fits || !GetTotalTransform().IsIdentity() || !Style().dashes.empty()) return false;
    plat::SelectObject(dc, pen);
    plat::SelectObject(dc, brush);
    plat::Ellipse(dc, svg::Round(box.x), svg::Round(box.y), svg::Round(box.x + box.width) + 1,
                  svg::Round(box.y + box.height) + 1);
    return true;
}

void SvgEllipse::DrawFill(SvgRenderer& renderer, plat::HDC dc, const Paint* paint) const {
    const Paint& fill = paint ? *paint : Style().fill;
    if (!DrawUpright(dc, plat::GetStockObject(plat::StockPen::Null),
                     renderer.resources.GetBrush(fill.color, fill.pattern)))
        SvgShape::DrawFill(renderer, dc, paint);
}

void SvgEllipse::DrawStroke(SvgRenderer& renderer, plat::HDC dc, const Paint* paint) const {
    const plat::HPEN pen =
        renderer.resources.GetPen(Style().penWidth, (paint ? *paint : Style().stroke).color, plat::PS_SOLID);
    if (!DrawUpright(dc, pen, plat::GetStockObject(plat::StockBrush::Null)))
        SvgShape::DrawStroke(renderer, dc, paint);
}

void SvgPathElement::Build(SvgRenderer&, Look& look) {
    ParsePathData(Attribute(Code::D), Units().ToDevicePoint({1, 1}), look.outline);
}

void SvgPolygon::Build(SvgRenderer&, Look& look) {
    const std::string text = Attribute(Code::Points);
    const std::vector<std::string_view> words = svg::Split(svg::Trimmed(text), " ,");
    for (size_t i = 0; i + 1 < words.size(); i += 2) {
        const auto [x, y] = svg::ScanNumbers<2>(std::string(words[i]).append(" ").append(words[i + 1]));
        const SvgPoint p = Units().ToDevicePoint({x, y});
        i == 0 ? look.outline.MoveTo(p) : look.outline.LineTo(p);
    }
    if (Kind() == SvgElementKind::Polygon) look.outline.Close();
}

void SvgLine::Build(SvgRenderer&, Look& look) {
    look.style.fill.isOn = false;
    look.outline.MoveTo(PointAt(Code::X1, Code::Y1));
    look.outline.LineTo(PointAt(Code::X2, Code::Y2));
}
