#include "platform/ui/drawing/region.h"
#include "platform/ui/drawing/dc.h"

#include <algorithm>
#include <cmath>

namespace plat {

struct Region {
    QRegion area;
};

namespace {

// Enough for every picture; a row is a rectangle, so their number must stay small.
constexpr int farthest = 0x7FFF;

QRect Limited(const QRect& box) {
    return box & QRect(QPoint(-farthest, -farthest), QPoint(farthest, farthest));
}

// What the corner leaves free in a row, counted from the top.
int InsetOfRow(int row, int ellipseWidth, int ellipseHeight) {
    const double a = ellipseWidth / 2.0, b = ellipseHeight / 2.0;
    const double y = (row + 0.5 - b) / b;
    return static_cast<int>(std::ceil(a - a * std::sqrt(std::max(0.0, 1 - y * y)) - 0.5));
}

RegionKind KindOf(const QRegion& area) {
    return area.isEmpty()          ? RegionKind::Empty
           : area.rectCount() == 1 ? RegionKind::Rectangle
                                   : RegionKind::Complex;
}

} // namespace

QRegion RoundedArea(const QRect& wanted, int ellipseWidth, int ellipseHeight) {
    const QRect box = Limited(wanted);
    const int cornerWidth = std::min(std::abs(Near(ellipseWidth)), box.width());
    const int cornerHeight = std::min(std::abs(Near(ellipseHeight)), box.height());
    if (box.isEmpty() || cornerWidth < 2 || cornerHeight < 2) return box;
    std::vector<QRect> bands;
    for (int y = 0; y < box.height(); ++y) {
        const int toEnd = std::min(y, box.height() - 1 - y);
        const int inset = toEnd < cornerHeight / 2 ? InsetOfRow(toEnd, cornerWidth, cornerHeight) : 0;
        const QRect row(box.left() + inset, box.top() + y, box.width() - 2 * inset, 1);
        if (row.isEmpty()) continue;
        if (!bands.empty() && bands.back().left() == row.left() && bands.back().right() == row.right()) {
            bands.back().setBottom(row.bottom());
        } else {
            bands.push_back(row);
        }
    }
    QRegion area;
    area.setRects(bands.data(), static_cast<int>(bands.size()));
    return area;
}

QRegion OutlineOf(const QRegion& area) {
    return area -
           (area.translated(1, 0) & area.translated(-1, 0) & area.translated(0, 1) & area.translated(0, -1));
}

QRegion MixRegions(const QRegion& a, const QRegion& b, RegionMix how) {
    switch (how) {
    case RegionMix::Union: return a | b;
    case RegionMix::And: return a & b;
    case RegionMix::Difference: return a - b;
    case RegionMix::Xor: return a ^ b;
    case RegionMix::Copy: break;
    }
    return a;
}

void DeleteObject(HRGN region) {
    delete region;
}

HRGN CreateRectRgn(int left, int top, int right, int bottom) {
    return new Region{ToBox(left, top, right, bottom).normalized()};
}

HRGN CreateRoundRectRgn(int left, int top, int right, int bottom, int width, int height) {
    return new Region{RoundedArea(ToBox(left, top, right, bottom).normalized(), width, height)};
}

RegionKind CombineRgn(HRGN result, HRGN a, HRGN b, RegionMix how) {
    result->area = MixRegions(a->area, b ? b->area : QRegion(), how);
    return KindOf(result->area);
}

void SelectClipRgn(HDC dc, HRGN region) {
    dc->SetClip(region ? std::optional(region->area) : std::nullopt);
}

bool GetClipRgn(HDC dc, HRGN region) {
    if (dc->state.clip) region->area = *dc->state.clip;
    return dc->state.clip.has_value();
}

RegionKind GetClipBox(HDC dc, RECT& box) {
    const QRegion whole = dc->WholeArea();
    const QRect visible = dc->VisibleBox();
    box = {visible.left(), visible.top(), visible.left() + visible.width(), visible.top() + visible.height()};
    return KindOf(dc->state.clip ? whole & *dc->state.clip : whole);
}

static void CutClip(HDC dc, const QRect& box, RegionMix how) {
    const QRect pixels = box.translated(dc->state.origin.x, dc->state.origin.y);
    dc->SetClip(MixRegions(dc->state.clip.value_or(dc->WholeArea()), pixels, how));
}

void IntersectClipRect(HDC dc, int left, int top, int right, int bottom) {
    CutClip(dc, ToBox(left, top, right, bottom).normalized(), RegionMix::And);
}
void ExcludeClipRect(HDC dc, int left, int top, int right, int bottom) {
    CutClip(dc, ToBox(left, top, right, bottom).normalized(), RegionMix::Difference);
}

} // namespace plat
