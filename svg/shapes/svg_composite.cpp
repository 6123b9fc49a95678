#include "svg/shapes/svg_composite.h"

#include "svg/tree/svg_gdi_path_sink.h"

namespace {

int ToShare(double opacity) {
    return svg::Truncate(opacity * 255 + 0.001);
}

// A shape's area or its line, with what paints it.
class Layer {
public:
    Layer(SvgRenderer& renderer, const SvgShape& shape, SvgShapePart part, SvgPaintServer* server)
        : renderer_(renderer),
          shape_(shape),
          part_(part),
          server_(server),
          paint_(part == SvgShapePart::Fill ? shape.Style().fill : shape.Style().stroke) {}

    bool IsOn() const { return server_ ? server_->CanPaint(part_) : paint_.isOn; }
    bool IsPlain() const { return !IsOn() || (!server_ && Share() == 255); }
    // In a mask the opacity is in the colour.
    int Share() const { return renderer_.pass.isGrey ? 255 : ToShare(paint_.opacity); }

    void DrawPlain(plat::HDC dc) const {
        if (!IsOn()) return;
        const auto grey = SvgPaintStyle::Solid(SvgColor::Grey(255 - ToShare(paint_.opacity)));
        Draw(dc, renderer_.pass.isGrey ? &grey : nullptr);
    }

    // White where it covers.
    SvgPixelBuffer Coverage(const plat::RECT& area) const {
        SvgPixelBuffer coverage(area, {SvgColor::black});
        const auto white = SvgPaintStyle::Solid({SvgColor::white});
        Draw(coverage.Dc(), &white);
        return coverage;
    }

    // At full strength.
    void PaintOn(const SvgPixelBuffer& picture, const plat::RECT& area) const {
        if (!server_ || !IsOn()) return DrawPlain(picture.Dc());
        server_->Paint(renderer_, {shape_, paint_.opacity, area, Coverage(area), picture});
    }

private:
    void Draw(plat::HDC dc, const SvgShape::Paint* paint) const {
        part_ == SvgShapePart::Fill ? shape_.DrawFill(renderer_, dc, paint)
                                    : shape_.DrawStroke(renderer_, dc, paint);
    }

    SvgRenderer& renderer_;
    const SvgShape& shape_;
    SvgShapePart part_;
    SvgPaintServer* server_;
    const SvgShape::Paint& paint_;
};

void Mix(const SvgPixelBuffer& into, const SvgPixelBuffer& layer, int share) {
    std::ranges::transform(
        into.Pixels(), layer.Pixels(), into.Pixels().begin(),
        [share](uint32_t below, uint32_t above) { return BlendPixels(below, above, share); });
}

// Where `shares` is white the other picture takes its place.
void MixWhere(const SvgPixelBuffer& into, const SvgPixelBuffer& other, const SvgPixelBuffer& shares) {
    const std::span<uint32_t> pixels = into.Pixels();
    for (size_t i = 0; i < pixels.size(); ++i)
        pixels[i] = BlendPixels(pixels[i], other.Pixels()[i], shares.Pixels()[i] & 0xFF);
}

// The target's pixels with the layer on them.
SvgPixelBuffer Painted(plat::HDC dc, const Layer& layer, const plat::RECT& area) {
    SvgPixelBuffer picture = SvgPixelBuffer::CaptureFromDC(dc, area);
    layer.PaintOn(picture, area);
    if (layer.Share() < 255) Mix(picture, SvgPixelBuffer::CaptureFromDC(dc, area), 255 - layer.Share());
    return picture;
}

// Where the line covers, the area does not show through it.
void Composite(SvgRenderer& renderer, plat::HDC dc, const SvgShape& shape, const Layer& fill,
               const Layer& stroke, SvgMask* mask, const plat::RECT& area) {
    const SvgPixelBuffer picture = Painted(dc, fill, area);
    if (stroke.IsPlain()) {
        stroke.DrawPlain(picture.Dc());
    } else {
        MixWhere(picture, Painted(dc, stroke, area), stroke.Coverage(area));
    }
    if (mask) {
        const SvgPixelBuffer hidden(area, {SvgColor::white});
        mask->RenderContent(renderer, shape, hidden.Dc());
        MixWhere(picture, SvgPixelBuffer::CaptureFromDC(dc, area), hidden);
    }
    picture.CopyTo(dc);
}

} // namespace

void PaintShape(SvgRenderer& renderer, plat::HDC dc, const SvgShape& shape, const SvgEffects& effects,
                const plat::RECT& drawn) {
    const Layer fill(renderer, shape, SvgShapePart::Fill, effects.fill);
    const Layer stroke(renderer, shape, SvgShapePart::Stroke, effects.stroke);
    if (fill.IsPlain() && stroke.IsPlain() && !effects.mask) {
        fill.DrawPlain(dc);
        stroke.DrawPlain(dc);
        return;
    }
    const plat::RECT area = svg::IntersectRects(drawn, VisibleRect(dc));
    if (area.IsEmpty()) return;
    if (!renderer.pass.isPrinting) return Composite(renderer, dc, shape, fill, stroke, effects.mask, area);
    const plat::POINT origin = plat::GetViewportOrg(dc);
    renderer.pass.rasterList.push_back(area.MovedBy(origin.x, origin.y));
}
