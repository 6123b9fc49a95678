#include "svg/shapes/svg_gradients.h"

#include "svg/geometry/svg_text_scan.h"

using enum SvgDirection;

namespace {

struct Shade {
    uint32_t rgb, share;
};

// Behind the last stop, up to the vector's end.
double Spread(double t, std::string_view method, double first, double last) {
    const double period = last - first;
    if (t <= last || period <= 0) return t;
    const double rounds = std::ceil((t - last) / period);
    const double folded = t - rounds * period;
    if (method == "repeat") return folded;
    if (method == "reflect") return std::fmod(rounds, 2) == 1 ? last - folded : folded;
    return t;
}

} // namespace

std::vector<SvgGradient::Stop> SvgGradient::ReadStops(SvgRenderer& renderer) {
    std::vector<Stop> stops;
    ForEachChild(renderer, [&](const SvgElement& stop) {
        if (stop.Kind() != SvgElementKind::Stop) return;
        const std::string_view color = stop.GetStyleValue(Code::StopColor);
        stops.push_back({svg::ParseFraction(stop.Attribute(Code::Offset), 0),
                         color.empty() ? SvgColor{SvgColor::black} : SvgColor::Parse(color),
                         stop.GetOpacity(Code::StopOpacity)});
    });
    return stops;
}

// Stops count in the order in which they are written.
SvgGradient::Stop SvgGradient::StopAt(const std::vector<Stop>& stops, double position) {
    const auto end = std::ranges::find_if(stops, [=](const Stop& stop) { return stop.offset > position; });
    if (end == stops.begin()) return stops.front();
    if (end == stops.end()) return stops.back();
    const Stop& start = end[-1];
    const double way = (position - start.offset) / (end->offset - start.offset);
    const auto share = static_cast<uint32_t>(std::clamp(svg::Round(way * 255), 0, 255));
    return {position,
            {BlendPixels(start.color.rgb, end->color.rgb, share)},
            std::lerp(start.opacity, end->opacity, share / 255.0)};
}

void SvgGradient::Paint(SvgRenderer& renderer, const Job& job) {
    std::vector<Stop> stops = ReadStops(renderer);
    if (stops.empty()) stops.push_back({0, {SvgColor::white}, 1});
    const auto shadeOf = [&](const Stop& stop) -> Shade {
        if (!renderer.pass.isGrey)
            return {stop.color.rgb, static_cast<uint32_t>(svg::Round(stop.opacity * 255))};
        return {SvgColor::Grey(svg::Round((1 - stop.opacity * job.opacity) * 255)).rgb, 255};
    };
    // A step for each pixel that the shape spans, and both ends.
    const SvgBox box = job.shape.Bounds();
    const int steps = std::clamp(svg::Round(2 * (box.width + box.height)), 16, 4096);
    std::vector<Shade> shades{shadeOf(stops.front())};
    for (int i = 0; i <= steps; ++i) shades.push_back(shadeOf(StopAt(stops, double(i) / steps)));
    const bool hidesRest = renderer.pass.isGrey && Kind() == SvgElementKind::RadialGradient;
    shades.push_back(hidesRest ? Shade{SvgColor::white, 255} : shadeOf(stops.back()));

    GetPositions(GroundOf(job.shape), job.area, stops, [&](int y, std::span<const double> positions) {
        const std::span<uint32_t> row = job.target.Row(y), coverage = job.coverage.Row(y);
        for (size_t x = 0; x < row.size(); ++x) {
            const double t = positions[x];
            const Shade& shade = t > 1    ? shades.back()
                                 : t >= 0 ? shades[static_cast<size_t>(t * steps + 1.5)]
                                          : shades[0];
            row[x] = BlendPixels(row[x], shade.rgb, shade.share * (coverage[x] & 0xFF) / 255);
        }
    });
}

bool SvgGradient::IsInPixels(std::string_view place) {
    const double fraction = svg::ParseFraction(place, 0);
    const bool hasUnit = std::ranges::any_of(place, [](char c) { return c >= 'A' && c <= 'z'; });
    return place.find('%') == place.npos && (fraction < 0 || fraction > 1 || hasUnit);
}

// Places in pixels count in the coordinates of the shape, and move, scale and turn with it.
SvgGradient::Ground SvgGradient::GroundOf(const SvgShape& shape) const {
    using enum Code;
    const SvgBox box = shape.Bounds();
    const SvgBox pixels{std::round(box.x), std::round(box.y), std::round(box.width + 1),
                        std::round(box.height + 1)};
    const auto places = {X1, Y1, X2, Y2, Cx, Cy, R, Fx, Fy};
    if (std::ranges::none_of(places, [this](Code place) { return IsInPixels(Attribute(place)); }))
        return {pixels, {}};
    const SvgMatrix fromPixels = shape.GetTotalTransform().Inverse();
    SvgPath outline(fromPixels);
    outline.AddRectangle(pixels);
    return {outline.GetBounds().MovedBy(fromPixels.translation), fromPixels};
}

double SvgGradient::Resolve(Code code, const char* ifAbsent, SvgDirection direction, double start,
                            double size) const {
    std::string text = Attribute(code);
    if (text.empty()) text = ifAbsent;
    return IsInPixels(text) ? Units().ToPixels(text, direction) : start + size * svg::ParseFraction(text, 0);
}

SvgPoint SvgGradient::ResolvePoint(Code x, Code y, const char* xIfAbsent, const char* yIfAbsent,
                                   const SvgBox& box) const {
    return {Resolve(x, xIfAbsent, Horizontal, box.x, box.width),
            Resolve(y, yIfAbsent, Vertical, box.y, box.height)};
}

void SvgLinearGradient::GetPositions(const Ground& ground, const plat::RECT& area,
                                     const std::vector<Stop>& stops, const RowTaker& takeRow) const {
    const SvgMatrix transform = GradientTransform();
    const SvgPoint from = transform.TransformPoint(ResolvePoint(Code::X1, Code::Y1, "0", "0", ground.box));
    const SvgPoint way =
        transform.TransformPoint(ResolvePoint(Code::X2, Code::Y2, "1", "0", ground.box)) - from;
    const SvgPoint slope = way * (1 / way.Dot(way));
    const std::string method = Attribute(Code::SpreadMethod);
    std::vector<double> row(static_cast<size_t>(area.Width()), behindEnd);
    for (int y = area.top; y < area.bottom; ++y) {
        for (int x = area.left; x < area.right && way != SvgPoint(); ++x) {
            const double t = (ground.At(x, y) - from).Dot(slope);
            row[x - area.left] =
                t > 1 || method.empty() ? t : Spread(t, method, stops.front().offset, stops.back().offset);
        }
        takeRow(y, row);
    }
}

void SvgRadialGradient::GetPositions(const Ground& ground, const plat::RECT& area, const std::vector<Stop>&,
                                     const RowTaker& takeRow) const {
    const SvgBox& box = ground.box;
    const SvgPoint translation = GradientTransform().translation;
    const SvgPoint shift{svg::IsZero(translation.x) ? 0 : translation.x - box.x,
                         svg::IsZero(translation.y) ? 0 : translation.y - box.y};
    const SvgPoint centre = ResolvePoint(Code::Cx, Code::Cy, "0.5", "0.5", box) + shift;
    const double radius = Resolve(Code::R, "0.5", Other, 0, (box.width + box.height) / 2);
    SvgPoint focus = ResolvePoint(Code::Fx, Code::Fy, "0.5", "0.5", box) + shift - centre;
    if (focus.Length() > radius) {
        focus = focus * (radius / focus.Length());
        focus = focus - SvgPoint{focus.x > 0 ? 1.0 : -1.0, focus.y > 0 ? 1.0 : -1.0};
    }
    const double inside = radius * radius - focus.Dot(focus);
    std::vector<double> row(static_cast<size_t>(area.Width()));
    for (int y = area.top; y < area.bottom; ++y) {
        for (int x = area.left; x < area.right; ++x) {
            // How far the pixel has come on the ray from the focus to the circle.
            const SvgPoint p = ground.At(x, y) - centre, ray = p - focus;
            const double along = focus.Dot(ray), squared = ray.Dot(ray);
            row[x - area.left] = p.Dot(p) >= radius * radius ? behindEnd
                                 : squared == 0
                                     ? 0
                                     : squared / (std::sqrt(along * along + squared * inside) - along);
        }
        takeRow(y, row);
    }
}
