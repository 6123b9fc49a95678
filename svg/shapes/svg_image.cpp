#include "svg/shapes/svg_image.h"

#include "platform/ui/drawing/pictures.h"

struct SvgImage::Picture {
    std::string href;
    QImage image;
};

namespace {

// Of a picture: its first corner, and the way from there along its upper and its left side.
struct Sides {
    SvgPoint corner, right, down;
};

// An upright picture would be blurred between pixels. So its corners go where those of a rectangle would.
Sides SidesOf(const SvgBox& frame, const SvgMatrix& m, plat::POINT offset) {
    const SvgPoint corner = m.TransformPoint({frame.x, frame.y}), right = m.TransformPoint({frame.width, 0}),
                   down = m.TransformPoint({0, frame.height});
    if (m.IsTurned() || right.x <= 0 || down.y <= 0) return {corner + m.translation, right, down};
    const SvgPoint first = svg::PointOf(svg::Round(corner)),
                   size = svg::PointOf(svg::Round(corner + right + down)) - first;
    return {first + svg::PointOf(offset), {std::max(size.x, 1.0), 0}, {0, std::max(size.y, 1.0)}};
}

} // namespace

void SvgImage::Load(const SvgImageLoader& loader) {
    const std::string href = Href();
    if (href.empty() || (picture_ && picture_->href == href)) return;
    picture_.reset();
    if (QImage image = loader ? loader(href) : QImage(); !image.isNull())
        picture_ = std::make_shared<const Picture>(href, std::move(image));
}

SvgBox SvgImage::Frame() const {
    const SvgPoint corner = PointAt(Code::X, Code::Y), size = PointAt(Code::Width, Code::Height);
    return {corner.x, corner.y, size.x, size.y};
}

void SvgImage::Build(SvgRenderer&, Look& look) {
    look.style.fill.isOn = true;
    look.style.stroke.isOn = false;
    look.outline.AddRectangle(Frame());
}

void SvgImage::DrawFill(SvgRenderer&, plat::HDC dc, const Paint*) const {
    const SvgMatrix& m = GetTotalTransform();
    if (!picture_ || !(m.LargestStretch() < 1e5) || !(m.translation.Length() < 1e7)) return;
    const SvgBox frame = Frame();
    if (!(frame.width > 0) || !(frame.height > 0)) return;
    const Sides sides = SidesOf(frame, m, Offset());
    const QImage& image = picture_->image;
    const SvgPoint right = sides.right * (1.0 / image.width()), down = sides.down * (1.0 / image.height());
    const plat::DcScope transformed(dc);
    plat::SetWorldTransform(dc, {right.x, right.y, down.x, down.y, sides.corner.x, sides.corner.y});
    plat::DrawPicture(dc, {0, 0, image.width(), image.height()}, image);
}
