#include "svg/geometry/svg_path.h"

#include <numbers>
#include <utility>

namespace {

constexpr double fullTurn = 2 * std::numbers::pi;

// One for each pixel of the line: each goes to a whole pixel, so fewer would leave it only few directions.
double PointsOfCircle(double radius) {
    return std::clamp(svg::Round(fullTurn * std::abs(radius)), 4, 720);
}

} // namespace

void SvgPath::Add(Step step, std::initializer_list<SvgPoint> points, bool alsoHere) {
    current_ = *std::rbegin(points);
    const plat::POINT pixel = PixelOf(current_);
    const auto isHere = [this](SvgPoint p) { return PixelOf(p) == lastPixel_; };
    if (!alsoHere && pixel == lastPixel_ && std::ranges::all_of(points, isHere)) return;
    if (step != Step::Move && steps_.empty()) {
        steps_.push_back(Step::Move);
        points_.emplace_back();
    }
    lastPixel_ = pixel;
    steps_.push_back(step);
    for (const SvgPoint p : points) points_.push_back(matrix_.TransformPoint(p));
}

void SvgPath::MoveTo(SvgPoint p) {
    start_ = p;
    Add(Step::Move, {p}, true);
}

void SvgPath::LineTo(SvgPoint p) {
    Add(Step::Line, {p});
}

void SvgPath::AddLine(SvgPoint p) {
    Add(Step::Line, {p}, true);
}

void SvgPath::QuadTo(SvgPoint control, SvgPoint end) {
    Add(Step::Quad, {control, end});
}

void SvgPath::CurveTo(SvgPoint first, SvgPoint second, SvgPoint end) {
    Add(Step::Curve, {first, second, end});
}

void SvgPath::Close() {
    if (steps_.empty()) return;
    steps_.push_back(Step::Close);
    current_ = start_;
    lastPixel_ = svg::Round(matrix_.TransformPoint(start_));
}

void SvgPath::AddArcPoints(SvgPoint centre, SvgPoint radii, const SvgMatrix& turn, double from, double span) {
    const double drawnRadius = std::max(std::abs(radii.x), std::abs(radii.y)) * matrix_.LargestStretch();
    const int count = svg::Truncate(std::ceil(PointsOfCircle(drawnRadius) * std::abs(span) / fullTurn));
    for (int i = 1; i < count; ++i) {
        const double angle = from + span * i / count;
        LineTo(centre + turn.TransformPoint({radii.x * std::cos(angle), radii.y * std::sin(angle)}));
    }
}

// The centre is found where the ellipse is a circle of radius 1.
void SvgPath::ArcTo(SvgPoint radii, SvgPoint end, double degrees, bool isLarge, bool sweeps) {
    constexpr double roundingOfRadii = 1.01;
    if (end == current_) return;
    const double radians = degrees * fullTurn / 360;
    radii = {std::abs(radii.x), std::abs(radii.y)};
    const SvgPoint chord = SvgMatrix::Rotation(-radians, {}).TransformPoint((current_ - end) * 0.5);
    SvgPoint half{chord.x / radii.x, chord.y / radii.y};
    const double reach = half.Length();
    if (!(reach <= roundingOfRadii)) return MoveTo(end);
    if (reach > 1) {
        radii = radii * reach;
        half = half * (1 / reach);
    }
    const double away = std::sqrt(std::max(0.0, 1 / half.Dot(half) - 1)) * (isLarge == sweeps ? -1 : 1);
    const SvgPoint middle{away * half.y, -away * half.x};
    const double from = std::atan2(half.y - middle.y, half.x - middle.x);
    double span = std::atan2(-half.y - middle.y, -half.x - middle.x) - from;
    if (sweeps != (span > 0)) span += sweeps ? fullTurn : -fullTurn;

    const SvgMatrix turn = SvgMatrix::Rotation(radians, {});
    const SvgPoint centre =
        (current_ + end) * 0.5 + turn.TransformPoint({middle.x * radii.x, middle.y * radii.y});
    AddArcPoints(centre, radii, turn, from, span);
    LineTo(end);
}

void SvgPath::AddRectangle(const SvgBox& box) {
    MoveTo({box.x, box.y});
    LineTo({box.x + box.width, box.y});
    LineTo({box.x + box.width, box.y + box.height});
    LineTo({box.x, box.y + box.height});
    Close();
}

void SvgPath::AddEllipse(SvgPoint centre, SvgPoint radii) {
    MoveTo({centre.x - radii.x, centre.y});
    AddArcPoints(centre, radii, {}, fullTurn / 2, fullTurn);
    Close();
}

void SvgPath::Append(const SvgPath& other) {
    steps_.insert(steps_.end(), other.steps_.begin(), other.steps_.end());
    points_.insert(points_.end(), other.points_.begin(), other.points_.end());
}

SvgBox SvgPath::GetBounds() const {
    if (points_.empty()) return {};
    SvgPoint low = points_[0], high = low;
    for (const SvgPoint p : points_) {
        low = {std::min(low.x, p.x), std::min(low.y, p.y)};
        high = {std::max(high.x, p.x), std::max(high.y, p.y)};
    }
    return {low.x, low.y, high.x - low.x, high.y - low.y};
}

void SvgPath::Replay(SvgPathSink& sink) const {
    const SvgPoint* next = points_.data();
    const auto take = [&next](int count) { return std::exchange(next, next + count); };
    for (const Step step : steps_) {
        switch (step) {
        case Step::Move: sink.MoveTo(*take(1)); break;
        case Step::Line: sink.LineTo(*take(1)); break;
        case Step::Quad: {
            const SvgPoint* p = take(2);
            sink.QuadTo(p[0], p[1]);
            break;
        }
        case Step::Curve: {
            const SvgPoint* p = take(3);
            sink.CurveTo(p[0], p[1], p[2]);
            break;
        }
        case Step::Close: sink.Close(); break;
        }
    }
}
