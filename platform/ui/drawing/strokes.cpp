#include "platform/ui/drawing/strokes.h"
#include "platform/ui/drawing/region.h"

#include <algorithm>
#include <cmath>

namespace plat {

namespace {

// A coordinate names the middle of a pixel. Not quite for areas, so that of the pixels whose middles lie on
// an edge the left and upper ones belong to the shape.
constexpr QPointF beforeMiddle(31 / 64.0, 31 / 64.0);

// A line of an even width lies as much above as below the pixel's upper edge: its own edges must not run
// through the middles of pixels, or a round one gets a single pixel at its end.
QPointF PlaceOfLine(const Pen& pen) {
    return pen.width % 2 ? QPointF(0.5, 0.5) : QPointF();
}

struct Dashes {
    int mark, gap;
};

Dashes DashesOf(const Pen& pen) {
    if (pen.style == Qt::DashLine) return {18, 6};
    if (pen.style == Qt::DotLine) return {3, 3};
    return {1, 0};
}

QPen ToQPen(const Pen& pen) {
    QPen result(ToQColor(pen.color), pen.width, pen.style, pen.cap, pen.join);
    result.setMiterLimit(10);
    return result;
}

int64_t DivideDown(int64_t a, int64_t b) {
    return a >= 0 ? a / b : -((-a + b - 1) / b);
}

} // namespace

bool IsThin(const Pen& pen) {
    return pen.width <= 1;
}

ThinStroke::ThinStroke(Dc& dc) : dc_(dc), visible_(dc.VisibleBox()) {}

ThinStroke::~ThinStroke() {
    const Pen& pen = *dc_.state.pen;
    if (pen.style == Qt::NoPen) return;
    if (dc_.state.backMode == OPAQUE) dc_.Fill(gaps_, dc_.state.backColor);
    dc_.Fill(marks_, pen.color);
}

void ThinStroke::Add(const QRect& box, int step) {
    const Dashes dashes = DashesOf(*dc_.state.pen);
    std::vector<QRect>& boxes = step % (dashes.mark + dashes.gap) < dashes.mark ? marks_ : gaps_;
    if (!boxes.empty()) {
        QRect& last = boxes.back();
        const QRect both = last | box;
        const bool isStraight =
            (both.width() == 1 && last.width() == 1) || (both.height() == 1 && last.height() == 1);
        if (isStraight && both.width() * both.height() == last.width() * last.height() + 1) {
            last = both;
            return;
        }
    }
    boxes.push_back(box);
}

void ThinStroke::Pixel(int x, int y) {
    Add(QRect(x, y, 1, 1), step_++);
}

// Each pixel follows from its place alone, so that only those that show are looked at.
void ThinStroke::Line(POINT from, POINT to) {
    const int64_t dx = int64_t(Near(to.x)) - Near(from.x), dy = int64_t(Near(to.y)) - Near(from.y);
    const bool isFlat = std::abs(dx) >= std::abs(dy);
    const int64_t length = std::max(std::abs(dx), std::abs(dy));
    const int64_t start = isFlat ? Near(from.x) : Near(from.y);
    const int sign = (isFlat ? dx : dy) < 0 ? -1 : 1;
    const int64_t low = isFlat ? visible_.left() : visible_.top();
    const int64_t high = isFlat ? visible_.right() : visible_.bottom();
    const int64_t first = std::max<int64_t>(0, sign > 0 ? low - start : start - high);
    const int64_t last = std::min(length - 1, sign > 0 ? high - start : start - low);
    for (int64_t i = first; i <= last; ++i) {
        const int64_t slope = isFlat ? dy : dx;
        const int major = static_cast<int>(start + sign * i);
        const int minor = static_cast<int>((isFlat ? Near(from.y) : Near(from.x)) +
                                           DivideDown(2 * i * slope + length, 2 * length));
        Add(isFlat ? QRect(major, minor, 1, 1) : QRect(minor, major, 1, 1), static_cast<int>(step_ + i));
    }
    step_ = static_cast<int>((step_ + length) % (1 << 20));
}

void ThinStroke::Outline(const QRegion& shape) {
    const QRegion line = OutlineOf(shape);
    if (dc_.state.pen->style == Qt::SolidLine) {
        marks_.insert(marks_.end(), line.begin(), line.end());
        return;
    }
    const QPointF centre = QRectF(shape.boundingRect()).center() - QPointF(0.5, 0.5);
    std::vector<std::pair<double, QPoint>> pixels;
    for (const QRect& box : line) {
        for (int y = box.top(); y <= box.bottom(); ++y) {
            for (int x = box.left(); x <= box.right(); ++x) {
                pixels.emplace_back(std::atan2(y - centre.y(), x - centre.x()), QPoint(x, y));
            }
        }
    }
    std::sort(pixels.begin(), pixels.end(), [](const auto& a, const auto& b) { return a.first < b.first; });
    for (const auto& [angle, pixel] : pixels) Pixel(pixel.x(), pixel.y());
}

void StrokeLines(Dc& dc, const QPainterPath& path) {
    const Pen& pen = *dc.state.pen;
    if (pen.style == Qt::NoPen) return;
    if (IsThin(pen) && dc.IsPicture()) {
        ThinStroke stroke(dc);
        for (const QPolygonF& line : path.toSubpathPolygons()) {
            for (int i = 1; i < line.size(); ++i) {
                const QPoint from = line[i - 1].toPoint(), to = line[i].toPoint();
                stroke.Line({from.x(), from.y()}, {to.x(), to.y()});
            }
        }
        return;
    }
    if (QPainter* painter = dc.Begin()) {
        painter->strokePath(path.translated(PlaceOfLine(pen)), ToQPen(pen));
    }
}

void FillShape(Dc& dc, const QPainterPath& path) {
    QPainter* painter = dc.state.brush->kind == Brush::None ? nullptr : dc.Begin();
    if (painter) painter->fillPath(path.translated(beforeMiddle), dc.ToQBrush(*dc.state.brush));
}

} // namespace plat
