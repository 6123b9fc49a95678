#include "svg/shapes/svg_image.h"

#include "platform/ui/drawing/pictures.h"

struct SvgImage::Picture {
    std::string href;
    QImage image;
};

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
    const plat::POINT corner = svg::Truncate(SvgPoint{frame.x, frame.y});

    const plat::DcScope transformed(dc);
    plat::SetWorldTransform(dc, {m.m11, m.m21, m.m12, m.m22, m.translation.x, m.translation.y});
    plat::DrawPicture(
        dc,
        {corner.x, corner.y, corner.x + svg::Truncate(frame.width), corner.y + svg::Truncate(frame.height)},
        picture_->image);
}
