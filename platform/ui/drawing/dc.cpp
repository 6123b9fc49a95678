#include "platform/ui/drawing/dc.h"

#include <QPaintEngine>
#include <utility>

namespace plat {

namespace {

// More than any picture, less than what overflows.
const QRect everywhere(-(1 << 24), -(1 << 24), 1 << 25, 1 << 25);

template <class T>
T* Swap(Share<T>& slot, T* object, T* standard) {
    const Share<T> old = std::exchange(slot, Share<T>(object ? object : standard));
    const bool isLastShare = old->ref.loadRelaxed() == 1; // its owner has deleted it already
    return isLastShare ? standard : old.data();
}

QTransform TransformOf(const DcState& state) {
    const XFORM& w = state.world;
    return QTransform(w.m11, w.m12, w.m21, w.m22, w.dx, w.dy) *
           QTransform::fromTranslate(state.origin.x, state.origin.y);
}

} // namespace

Dc::Dc(DrawArea target) : area(std::move(target)) {
    ratio = Ratio();
}

Dc::Dc(QPainter& painter) : foreign_(&painter) {
    painter.save();
}

Dc::~Dc() {
    if (foreign_) foreign_->restore();
    if (area.surface) area.surface->Changed(area.clip.boundingRect());
}

double Dc::Ratio() const {
    return area.surface ? area.surface->Image().devicePixelRatio() : ratio;
}

void Dc::SetTarget(DrawArea target) {
    area = std::move(target);
    isStale = true;
}

QRegion Dc::WholeArea() const {
    return area.surface ? area.clip.translated(-area.origin) : QRegion(everywhere);
}

void Dc::SetClip(std::optional<QRegion> clip) {
    state.clip = std::move(clip);
    isStale = true;
}

QRect Dc::VisibleBox() const {
    QRegion visible = WholeArea();
    if (state.clip) visible &= *state.clip;
    return TransformOf(state).inverted().mapRect(visible.boundingRect());
}

// Its own clip and transform stay in force below ours.
void Dc::PrepareForeign() {
    foreign_->restore();
    foreign_->save();
    if (state.clip) foreign_->setClipRegion(*state.clip, Qt::IntersectClip);
    foreign_->setTransform(TransformOf(state), true);
}

QPainter* Dc::Begin(QPainter::CompositionMode mode) {
    if (foreign_) {
        if (std::exchange(isStale, false)) PrepareForeign();
        const bool canMix = mode < QPainter::RasterOp_SourceOrDestination ||
                            foreign_->paintEngine()->hasFeature(QPaintEngine::RasterOpModes);
        foreign_->setCompositionMode(canMix ? mode : QPainter::CompositionMode_SourceOver);
        return foreign_;
    }
    if (!area.surface) return nullptr;
    bool isNew = false;
    QPainter& painter = area.surface->PainterFor(user_, isNew);
    if (isNew || isStale) {
        isStale = false;
        painter.resetTransform();
        painter.setClipRegion(state.clip ? area.clip & state.clip->translated(area.origin) : area.clip);
        painter.setTransform(TransformOf(state) *
                             QTransform::fromTranslate(area.origin.x(), area.origin.y()));
        painter.setBrushOrigin(-state.origin.x, -state.origin.y); // patterns do not move with the origin
    }
    painter.setCompositionMode(mode);
    return &painter;
}

QBrush Dc::ToQBrush(const Brush& brush) const {
    if (brush.kind == Brush::None) return Qt::NoBrush;
    if (brush.kind == Brush::Solid) return ToQColor(brush.color);
    if (brush.kind == Brush::Picture) return brush.pattern;
    QImage colored = brush.pattern;
    const QRgb text = ToQColor(state.textColor).rgb(), back = ToQColor(state.backColor).rgb();
    for (int y = 0; y < colored.height(); ++y) {
        for (int x = 0; x < colored.width(); ++x) {
            colored.setPixel(x, y, qRed(colored.pixel(x, y)) ? back : text);
        }
    }
    return colored;
}

void Dc::Fill(std::span<const QRect> boxes, const Brush& brush) {
    QPainter* painter = brush.kind == Brush::None ? nullptr : Begin();
    if (!painter) return;
    const QBrush filling = ToQBrush(brush);
    for (const QRect& box : boxes) {
        if (!box.isEmpty()) painter->fillRect(box, filling);
    }
}

void Dc::Fill(const QRegion& shape, const Brush& brush) {
    Fill(std::span(shape.begin(), shape.end()), brush);
}

void Dc::Fill(std::span<const QRect> boxes, COLORREF color) {
    QPainter* painter = Begin();
    if (!painter) return;
    const QColor filling = ToQColor(color);
    for (const QRect& box : boxes) {
        if (!box.isEmpty()) painter->fillRect(box, filling);
    }
}

HDC OpenWindowDc(const DrawArea& area) {
    return new Dc(area);
}

HDC CreateCompatibleDC(HDC like) {
    auto* dc = new Dc(DrawArea{});
    if (like) dc->ratio = like->Ratio();
    return dc;
}

HDC WrapPainter(QPainter& painter) {
    return new Dc(painter);
}

void DeleteDC(HDC dc) {
    delete dc;
}

int SaveDC(HDC dc) {
    dc->saved.push_back(dc->state);
    return static_cast<int>(dc->saved.size());
}

bool RestoreDC(HDC dc, int saved) {
    const int count = static_cast<int>(dc->saved.size());
    const int index = saved < 0 ? count + saved : saved - 1;
    if (index < 0 || index >= count) return false;
    dc->state = dc->saved[static_cast<size_t>(index)];
    dc->saved.resize(static_cast<size_t>(index));
    dc->isStale = true;
    return true;
}

HPEN SelectObject(HDC dc, HPEN pen) {
    return Swap(dc->state.pen, pen, GetStockObject(StockPen::Black));
}
HBRUSH SelectObject(HDC dc, HBRUSH brush) {
    return Swap(dc->state.brush, brush, GetStockObject(StockBrush::White));
}
HFONT SelectObject(HDC dc, HFONT font) {
    return Swap(dc->state.font, font, GetMessageFont());
}

HBITMAP SelectObject(HDC dc, HBITMAP bitmap) {
    const Share<Bitmap> old = std::exchange(dc->bitmap, Share<Bitmap>(bitmap));
    dc->SetTarget(bitmap ? DrawArea{bitmap->surface, {}, QRect(0, 0, bitmap->size.cx, bitmap->size.cy)}
                         : DrawArea{});
    return old && old->ref.loadRelaxed() > 1 ? old.data() : nullptr;
}

COLORREF SetTextColor(HDC dc, COLORREF color) {
    return std::exchange(dc->state.textColor, color);
}
COLORREF GetTextColor(HDC dc) {
    return dc->state.textColor;
}
COLORREF SetBkColor(HDC dc, COLORREF color) {
    return std::exchange(dc->state.backColor, color);
}
int SetBkMode(HDC dc, int mode) {
    return std::exchange(dc->state.backMode, mode);
}
int SetStretchBltMode(HDC dc, int mode) {
    return std::exchange(dc->state.stretchMode, mode);
}
void SetPolyFillMode(HDC dc, int mode) {
    dc->state.fillMode = mode;
}

POINT SetViewportOrg(HDC dc, POINT origin) {
    dc->isStale = true;
    return std::exchange(dc->state.origin, POINT{Near(origin.x), Near(origin.y)});
}
POINT GetViewportOrg(HDC dc) {
    return dc->state.origin;
}

void SetWorldTransform(HDC dc, const XFORM& transform) {
    dc->state.world = transform;
    dc->isStale = true;
}

} // namespace plat
